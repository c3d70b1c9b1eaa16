import { chromium, type Browser, type Page } from "@playwright/test";
import { browserLaunch } from "~/tests/browser-launch.ts";
import { type BuiltPage, buildPage, leastInTurns } from "./measure.ts";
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
  most: 4,
  measure: async () => {
    const browser = await chromium.launch(browserLaunch);
    try {
      const built = await buildPage("streams-page.tsx");
      const answers = await openChat(browser, built);
      const plain = await openChat(browser, built);
      await answers.evaluate((count) => globalThis.writeTexts("answers", count), settling);
      await plain.evaluate((count) => globalThis.writeTexts("plain", count), settling);
      const renders = await answers.evaluate(() => globalThis.chatRenders);
      const longest: number[] = [];
      const measured = await leastInTurns(
        rounds,
        async () => {
          const times = await frameTimes(browser, answers, "answers");
          longest.push(Math.max(...times));
          return percentile95(times);
        },
        async () => percentile95(await frameTimes(browser, plain, "plain")),
      );
      if ((await answers.evaluate(() => globalThis.chatRenders)) !== renders)
        throw new Error("The whole chat was drawn again while an answer was being written.");
      // What else the machine does only ever adds.
      if (Math.min(...longest) > longestFrameMs)
        throw new Error(`A frame took ${Math.min(...longest).toFixed(0)} ms, of at most ${longestFrameMs}.`);
      return measured;
    } finally {
      await browser.close();
    }
  },
} satisfies Benchmark;

async function openChat(browser: Browser, { script, styles }: BuiltPage): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 1440, height: 960 } });
  await page.addStyleTag({ content: styles });
  await page.addScriptTag({ content: script, type: "module" });
  await page.waitForFunction(() => "openLongChat" in globalThis);
  await page.evaluate((count) => globalThis.openLongChat(count), messages);
  await page.waitForFunction(() => document.querySelectorAll("[data-request]").length > 1000, undefined, {
    timeout: 120_000,
  });
  await page.waitForTimeout(2000);
  return page;
}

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
  // Other categories count the page's elements after each change, which takes as long as drawing an answer.
  await browser.startTracing(page, { categories: ["blink.user_timing", "toplevel"] });
  await page.evaluate(([where, count]) => globalThis.writeTexts(where, count), [into, frames] as const);
  const trace = (await browser.stopTracing()).toString();
  const { traceEvents } = JSON.parse(trace) as { readonly traceEvents: readonly TraceEvent[] };
  const starts = traceEvents.filter(({ name }) => name === "frame").toSorted((a, b) => a.ts - b.ts);
  const { pid, tid } = starts[0]!;
  const tasks = traceEvents.filter(
    (one) => one.name === "ThreadControllerImpl::RunTask" && one.pid === pid && one.tid === tid,
  );
  return starts.slice(0, -1).map(({ ts }, index) => {
    const end = starts[index + 1]!.ts;
    const own = tasks.filter((task) => task.ts >= ts && task.ts < end);
    return own.reduce((sum, { tdur = 0 }) => sum + tdur, 0) / 1000;
  });
}

function percentile95(times: readonly number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)]!;
}
