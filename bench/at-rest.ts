/*
 * Compares how long the page's thread is busy over a five-second watch, first with nothing asked
 * of it, then with a task running while the page believes another window is in front. The idle
 * watch has to come first, since the messages sent afterwards leave a result and a running task in
 * view. Both numbers come from the same helper, which reads a running total twice.
 */
import { setTimeout } from "node:timers/promises";
import { expect, type Page } from "@playwright/test";
import { launch } from "~/e2e/launch.ts";
import { field, say } from "~/e2e/open-chat.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import type { Benchmark } from "./run.ts";

/**
 * Sets the length of each watch and the budget as well: 5 % of 5000 ms allows 250 ms over the
 * floor.
 */
const watchedMs = 5000;

export default {
  name: "The page's work in five seconds behind another window, with a task under way and a 3D result in view",
  floor: "with nothing to do",
  mostOver: watchedMs * 0.05,
  measure: async () => {
    const zumo = await launch({ signedInAs: samplePeople[1].email, pace: 1 });
    const { page } = zumo;
    try {
      await field(page).waitFor();
      const floorMs = await workOf(page);
      await say(page, "Throw a vase");
      await expect(page.getByRole("log")).toContainText("Here’s the vase", { timeout: 120_000 });
      await say(page, "Render a preview of the film");
      await page.getByRole("img", { name: "Working" }).first().waitFor();
      // Whoever drives a page has it believe that it is always in front.
      await page.evaluate(() => {
        // The changed answer serves code that asks about focus later, the event below serves code
        // that waits to be told.
        document.hasFocus = () => false;
        window.dispatchEvent(new Event("blur"));
      });
      return { ms: await workOf(page), floorMs };
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;

/** How long the page's own thread is busy for a while, once what has just happened is over. */
async function workOf(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Performance.enable");
  const busyMs = async (): Promise<number> => {
    const { metrics } = await devTools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000;
  };
  await setTimeout(2000);
  // The metric is a total in seconds that keeps growing, so only the difference counts: 1.2 before
  // and 1.5 after give 300 ms.
  const before = await busyMs();
  await setTimeout(watchedMs);
  return (await busyMs()) - before;
}
