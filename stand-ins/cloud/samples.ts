import { microsPerCredit } from "~/packages/samples/plans.ts";
import { sampleBilling, sampleProviderKeys, sampleUsage } from "~/packages/samples/usage.ts";
import type { Agent } from "./agent/agent.ts";
import { livePast } from "./agent/past.ts";
import { addSampleSpaces } from "./agent/samples.ts";
import { addCredits, billingOf, spend } from "./billing/ledger.ts";
import type { Clock } from "./clock.ts";
import type { Cloud } from "./cloud.ts";
import { addSampleFiles } from "./files/samples.ts";
import { addSampleDevices } from "./sample-devices.ts";

const dayMs = 24 * 60 * 60_000;
const filesAgeMs = 7 * dayMs;

/**
 * What a first start finds besides people and places: their files, their plan and what they spent. With an
 * agent, people have worked before: it makes what they had it do, and they have other devices.
 */
export async function addSamples(cloud: Cloud, clock: Clock, agent?: Agent): Promise<void> {
  // Files are older than what was done with them.
  if (agent) clock.set(clock.now() - filesAgeMs);
  addSampleFiles(cloud);
  clock.set();
  const { organizationId, plan } = sampleBilling;
  billingOf(cloud, organizationId).plan = plan;
  addCredits(cloud, organizationId, "top_up", 25_000 * microsPerCredit);
  for (const { daysAgo, credits, computeSeconds = 0, ...usage } of sampleUsage)
    spend({ ...cloud, now: () => cloud.now() - daysAgo * dayMs }, organizationId, {
      ...usage,
      computeSeconds,
      chargedMicros: credits * microsPerCredit,
    });
  if (agent) {
    addSampleDevices(cloud);
    addSampleKeys(cloud, organizationId);
    await livePast(cloud, clock, agent);
  }
  addSampleSpaces(cloud, agent !== undefined);
}

function addSampleKeys({ state, now }: Cloud, organizationId: string): void {
  const organization = state.organizations.find(({ id }) => id === organizationId)!;
  organization.providerKeys = sampleProviderKeys.map(({ addedDaysAgo, refusedDaysAgo, ...key }) => ({
    ...key,
    sealed: "",
    createdAt: now() - addedDaysAgo * dayMs,
    addedBy: organization.members[0]!.personId,
    failedAt: refusedDaysAgo ? now() - refusedDaysAgo * dayMs : 0,
    failure: refusedDaysAgo ? "rejected" : "",
  }));
}
