import { type ModelUsage, UsageKind } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { formatCreditNumber, formatUsd } from "~/pages/ui/money.ts";
import { modelDisplayName } from "./model-names.ts";

export type UsagePeriod = "month" | "30d";

const dayMs = 86_400_000;

/** A day past now, so that nothing of today is missed wherever the clocks stand. */
export function usagePeriodRange(period: UsagePeriod, now = Date.now()): { start: number; end: number } {
  const today = new Date(now);
  const start =
    period === "30d" ? now - 30 * dayMs : Date.UTC(today.getUTCFullYear(), today.getUTCMonth(), 1);
  return { start, end: now + dayMs };
}

export function usageKindOf({ kind, computeSeconds }: ModelUsage): UsageKind {
  switch (kind) {
    case UsageKind.THINKING:
    case UsageKind.MEDIA:
    case UsageKind.COMPUTE:
      return kind;
    case UsageKind.UNSPECIFIED:
    // A newer service may know more kinds.
    default:
      return computeSeconds > 0n ? UsageKind.COMPUTE : UsageKind.THINKING;
  }
}

export function formatComputeTime(seconds: bigint): string {
  if (seconds < 60n) return `${seconds} sec`;
  const minutes = seconds / 60n;
  return minutes < 60n ? `${minutes} min` : `${minutes / 60n} h ${minutes % 60n} min`;
}

export function usageTitle({ model, name, computeSeconds }: ModelUsage): string {
  if (computeSeconds > 0n) return model;
  const title = name || modelDisplayName(model);
  return title === model ? model.slice(model.lastIndexOf("/") + 1) : title;
}

export function usageHint({ computeSeconds, billedByProvider: billed, fallbackCalls }: ModelUsage): string {
  return [
    computeSeconds > 0n && `${formatComputeTime(computeSeconds)} running`,
    billed &&
      `Billed by ${billed.provider}, ${billed.estimated ? "est. " : ""}${formatUsd(billed.costNanousd / 1000n)}`,
    billed && billed.unreportedCalls > 0 && "Some of its cost wasn’t reported",
    fallbackCalls > 0 &&
      "Some went through Zumo after your organization’s key was refused, using your credits",
  ]
    .filter(Boolean)
    .join(" · ");
}

export function usageValue({ chargedMicros, pendingCalls, billedByProvider }: ModelUsage): string {
  if (chargedMicros > 0n) return formatCreditNumber(chargedMicros);
  if (pendingCalls > 0) return "Pending";
  return billedByProvider ? "No credits" : "Free";
}
