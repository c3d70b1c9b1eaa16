import { microsPerCredit } from "~/packages/samples/plans.ts";
import { balanceMicros, billingOf, spend } from "../billing/ledger.ts";
import type { Cloud } from "../cloud.ts";
import type { UsageRecord } from "../records.ts";
import type { Thread } from "./thread.ts";

export const nanousdPerCredit = 1_000_000;

/** What the agent takes for a piece of work, in credits. */
export const creditsFor = { picture: 40, edit: 20, shot: 120 } as const;

type Service = Pick<UsageRecord, "model" | "name" | "kind">;

export const thinking: Service = { model: "quick", name: "Quick thinking", kind: "thinking" };
export const drawing: Service = { model: "picture", name: "Pictures", kind: "media" };

/** What the organization has left; less than nothing when it owes some. */
export function creditsLeft(cloud: Cloud, thread: Thread): number {
  return balanceMicros(billingOf(cloud, organizationOf(cloud, thread))) / microsPerCredit;
}

/** Takes what a piece of work costs from the credits of the organization. */
export function pay(cloud: Cloud, thread: Thread, service: Service, credits: number): void {
  const usage = { ...service, computeSeconds: 0, chargedMicros: credits * microsPerCredit };
  spend(cloud, organizationOf(cloud, thread), usage);
}

function organizationOf(cloud: Cloud, thread: Thread): string {
  return cloud.state.workspaces.find((one) => one.id === thread.workspaceId)?.organizationId ?? "";
}
