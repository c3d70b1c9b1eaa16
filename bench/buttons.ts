/*
 * Draws 1,000 buttons of each kind 40 times in one browser page, and sets the quickest drawing of
 * the component against the quickest of the plain ones. The page's script is built first and added
 * to an empty page, where it leaves the function that each drawing calls.
 */
import { chromium } from "@playwright/test";
import { browserLaunch } from "~/tests/browser-launch.ts";
import { buildPage } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const count = 1000;
const runs = 40;

export default {
  name: `${count} buttons drawn`,
  floor: "as many plain ones with the same classes",
  measure: async () => {
    const browser = await chromium.launch(browserLaunch);
    try {
      const page = await browser.newPage();
      const { script, styles } = await buildPage("buttons-page.tsx");
      await page.addStyleTag({ content: styles });
      await page.addScriptTag({ content: script, type: "module" });
      // A module script may run only after its tag has been added, so the function is waited for
      // before the first call.
      await page.waitForFunction(() => "drawButtons" in globalThis);
      const draw = (kind: "ours" | "plain") =>
        page.evaluate(([which, many]) => globalThis.drawButtons(which, many), [kind, count] as const);
      const plain: number[] = [];
      const ours: number[] = [];
      // By turns, so that what else the machine does slows both.
      for (let run = 0; run < runs; run++) {
        plain.push(await draw("plain"));
        ours.push(await draw("ours"));
      }
      // What else the machine does only ever adds.
      return { ms: Math.min(...ours), floorMs: Math.min(...plain) };
    } finally {
      await browser.close();
    }
  },
} satisfies Benchmark;
