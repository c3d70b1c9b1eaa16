/*
 * Supplies the wording of the plan cards. planFeatures has fixed texts for four families and mixes
 * in the plan's resources, planSizeOf gives it the factor for the larger plans, and planFacts
 * describes a plan from its own numbers when planFeatures returns undefined.
 */
import type { Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { countOf, formatBytes } from "~/pages/ui/format.ts";

interface PlanResources {
  readonly computers?: number;
  readonly gpus?: number;
  /**
   * Already formatted, as it goes into the text unchanged.
   */
  readonly storage: string;
}

interface PlanFeatures {
  readonly credits: string;
  readonly includes?: string;
  readonly features: readonly string[];
}

/** What a plan of one of the known families offers. */
export function planFeatures(
  family: string,
  { computers = 0, gpus = 0, storage }: PlanResources,
  size = 1,
): PlanFeatures | undefined {
  // A count of zero gives false and is filtered out, so a plan without GPUs has no line about
  // them; storage is always listed.
  const resources = [
    computers > 0 && countOf(computers, "cloud computer"),
    gpus > 0 && countOf(gpus, "cloud GPU"),
    `${storage} storage`,
  ].filter((line) => line !== false);
  switch (family) {
    case "free":
      return {
        credits: "Limited usage to start",
        features: ["Your own Claude Code or Codex", "Up to 15 members", `${storage} storage`],
      };
    case "starter":
      return {
        credits: "Usage that resets every month",
        includes: "Everything in Free, plus",
        features: ["Buy extra credits", ...resources, "Email support"],
      };
    case "pro":
      return {
        credits: "3× Starter’s usage",
        includes: "Everything in Starter, plus",
        features: [...resources, "Priority support"],
      };
    case "max":
      // Only this family uses size: a plan of size 2 reads "14× Starter’s usage".
      return {
        credits: `${7 * size}× Starter’s usage`,
        includes: "Everything in Pro, plus",
        features: ["Early access to new models", "Priority at busy times", ...resources],
      };
    default:
      // Tells the caller to fall back on facts from the plan itself.
      return undefined;
  }
}

const smallestMaxDollars = 130;

/** How many times the smallest plan of its family a plan is; its id ends in its monthly dollars. */
export function planSizeOf(planId: string): number {
  // For an id such as "max-260" this reads 260, which makes size 2. An id without a number gives
  // NaN, and the division's falsy result then becomes 1.
  const dollars = Number.parseInt(planId.split("-")[1] ?? "", 10);
  return dollars / smallestMaxDollars || 1;
}

/** The features of a plan from a family that isn't known here. */
export function planFacts({ cpuComputers, gpuComputers, storageBytes, models }: Plan): readonly string[] {
  // Having no computers is stated outright, whereas missing GPUs or models just leave their line
  // out.
  return [
    cpuComputers > 0 ? countOf(cpuComputers, "cloud computer") : "No cloud computers",
    gpuComputers > 0 && countOf(gpuComputers, "GPU computer"),
    `${formatBytes(storageBytes)} of storage`,
    models.length > 0 && "Low-cost models",
  ].filter((line) => line !== false);
}
