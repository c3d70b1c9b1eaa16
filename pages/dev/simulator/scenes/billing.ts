/*
 * Builds a scene for each plan state around a chat without any lines, so that the states differ
 * only in the plan and in whether the person is an admin.
 */
import type { MakeScene, Scene } from "../scene.ts";
import { chatThread } from "../scene.ts";

/** The organization's plan, from Free to the App Store. */
export const billing: Readonly<Record<string, MakeScene>> = {
  "billing-free": paying({ id: "free", creditsLeft: 1_400 }),
  "billing-pro": paying({ id: "pro", creditsLeft: 41_200 }),
  "billing-pro-pending": paying({ id: "starter", creditsLeft: 3_100, pendingPlan: "pro" }),
  "billing-pro-downgrade": paying({ id: "pro", creditsLeft: 22_600, nextPlan: "starter" }),
  "billing-pro-extra": paying({ id: "pro", creditsLeft: 0, extraCredits: 18_750 }),
  "billing-starter-out": paying({ id: "starter", creditsLeft: 0 }),
  "billing-free-asks": paying({ id: "free", creditsLeft: 0, asks: ["Priya Raman", "Tomás Ferreira"] }),
  "billing-starter-out-member": paying({ id: "starter", creditsLeft: 0 }, true),
  "billing-app-store": paying({ id: "pro", creditsLeft: 0, isAppStore: true }),
};

/**
 * Only the first id is used, as there are no tasks. Without lines the chat gets no turn either, so
 * nothing runs, waits or fails beside the plan.
 */
function paying(plan: NonNullable<Scene["plan"]>, isMember = false): MakeScene {
  return ([id = ""]) => ({ plan, isMember, threads: [chatThread(id, {})] });
}
