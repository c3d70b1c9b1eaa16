import { chromium, type Browser, type Page } from "@playwright/test";
import { browserLaunch } from "~/tests/browser-launch.ts";
import { buildPage } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const messages = 10_000;
const frames = 100;
const rounds = 6;
/** The first frames open the rows and load what they need. */
const settling = 60;
const longestFrameMs = 32;

export default {
  name: `A frame of three answers being written in a chat with ${messages} messages`,
  floor: "the same texts in plain text nodes",
  most: 2,
  measure: async () => {
    const browser = await chromium.launch(browserLaunch);
    try {
      const page = await browser.newPage({ viewport: { width: 1440, height: 960 } });
      const { script, styles } = await buildPage("streams-page.tsx");
      await page.addStyleTag({ content: styles });
      await page.addScriptTag({ content: script, type: "module" });
      await page.waitForFunction(() => "openLongChat" in globalThis);
      await page.evaluate((count) => globalThis.openLongChat(count), messages);
      await page.waitForFunction(() => document.querySelectorAll("[data-request]").length > 1000, undefined, {
        timeout: 120_000,
      });
      await page.waitForTimeout(2000);

      await page.evaluate((count) => globalThis.writeTexts("answers", count), settling);
      const renders = await page.evaluate(() => globalThis.chatRenders);
      const ours: (readonly number[])[] = [];
      for (let round = 0; round < rounds; round++) ours.push(await frameTimes(browser, page, "answers"));
      if ((await page.evaluate(() => globalThis.chatRenders)) !== renders)
        throw new Error("The whole chat was drawn again while an answer was being written.");
      // What else the machine does only ever adds.
      const longest = Math.min(...ours.map((times) => Math.max(...times)));
      if (longest > longestFrameMs)
        throw new Error(`A frame took ${longest.toFixed(0)} ms, of at most ${longestFrameMs}.`);
      const plain = await frameTimes(browser, page, "plain");
      return { ms: Math.min(...ours.map(percentile95)), floorMs: percentile95(plain) };
    } finally {
      await browser.close();
    }
  },
} satisfies Benchmark;

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  readonly tdur?: number;
}

/** How long the page's main thread worked for each frame, without the time that others took from it. */
async function frameTimes(
  browser: Browser,
  page: Page,
  into: "answers" | "plain",
): Promise<readonly number[]> {
  await browser.startTracing(page, {
    categories: ["blink.user_timing", "disabled-by-default-devtools.timeline"],
  });
  await page.evaluate(([where, count]) => globalThis.writeTexts(where, count), [into, frames] as const);
  const trace = (await browser.stopTracing()).toString();
  const { traceEvents } = JSON.parse(trace) as { readonly traceEvents: readonly TraceEvent[] };
  const starts = traceEvents.filter(({ name }) => name === "frame").toSorted((a, b) => a.ts - b.ts);
  const { pid, tid } = starts[0]!;
  const tasks = traceEvents.filter((one) => one.name === "RunTask" && one.pid === pid && one.tid === tid);
  return starts.slice(0, -1).map(({ ts }, index) => {
    const end = starts[index + 1]!.ts;
    const own = tasks.filter((task) => task.ts >= ts && task.ts < end);
    return own.reduce((sum, { tdur = 0 }) => sum + tdur, 0) / 1000;
  });
}

function percentile95(times: readonly number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)]!;
}
