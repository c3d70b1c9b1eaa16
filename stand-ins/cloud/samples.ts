import { sampleBilling, sampleUsage } from "~/packages/samples/usage.ts";
import { addSampleSpaces } from "./agent/samples.ts";
import { microsPerCredit } from "~/packages/samples/plans.ts";
import { addCredits, billingOf, spend } from "./billing/ledger.ts";
import type { Cloud } from "./cloud.ts";
import { addSampleFiles } from "./files/samples.ts";

const dayMs = 24 * 60 * 60_000;

/** What a first start finds besides people and places: their files, their plan and what they spent. */
export function addSamples(cloud: Cloud): void {
  addSampleFiles(cloud);
  addSampleSpaces(cloud);
  const { organizationId, plan } = sampleBilling;
  billingOf(cloud, organizationId).plan = plan;
  addCredits(cloud, organizationId, "top_up", 25_000 * microsPerCredit);
  for (const { daysAgo, credits, computeSeconds = 0, ...usage } of sampleUsage)
    spend({ ...cloud, now: () => cloud.now() - daysAgo * dayMs }, organizationId, {
      ...usage,
      computeSeconds,
      chargedMicros: credits * microsPerCredit,
    });
}
