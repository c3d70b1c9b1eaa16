import { setTimeout } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { launch } from "~/e2e/launch.ts";
import { blankWindow } from "./blank-window.ts";
import { leastInTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 12;

export default {
  name: "Page load to a usable sign-in page",
  floor: "a blank page in a window of the same framework",
  mostOver: 150,
  measure: async () => {
    const zumo = await launch();
    const blank = blankWindow();
    try {
      const { page } = await blank.restart();
      return await leastInTurns(
        runs,
        () => timeReload(zumo.page, "sign-in:usable"),
        () => timeReload(page, "first-paint"),
      );
    } finally {
      await blank.close();
      await zumo.close();
    }
  },
} satisfies Benchmark;

/** As the page itself noted it. Asked in plain words: Playwright's own calls load scripts into a page that starts. */
async function timeReload(page: Page, noted: string): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const ask = (expression: string) =>
    devtools.send("Runtime.evaluate", { expression }).catch(() => undefined);
  await ask("isOld = true; location.reload()");
  for (;;) {
    await setTimeout(100);
    const answer = await ask(`globalThis.isOld ? 0 : performance.getEntriesByName("${noted}")[0]?.startTime`);
    const notedAt: unknown = answer?.result.value;
    if (typeof notedAt === "number" && notedAt > 0) {
      await devtools.detach();
      return notedAt;
    }
  }
}
