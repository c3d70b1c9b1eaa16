/*
 * Sets the moment at which the sign-in page notes itself usable against the first paint of a blank
 * page in a Chromium started just for that. The blank page comes first, and its browser has exited
 * before the app is used, so neither slows the other.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { startChromium } from "~/stand-ins/desktop/chromium.ts";
import { openPage } from "~/stand-ins/desktop/page.ts";
import { inApp, median } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 7;

export default {
  name: "Page load to a usable sign-in page",
  floor: "a blank page in the same Chromium",
  mostOver: 150,
  measure: async () => {
    const floorMs = await loadBlankPage();
    return inApp(async ({ page }) => ({
      floorMs,
      ms: await median(runs, () => timeSignIn(page)),
    }));
  },
} satisfies Benchmark;

/** As the page itself noted it. Asked in plain words: Playwright's own calls load scripts into a page that starts. */
async function timeSignIn(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  // A question asked while the document is being replaced may be rejected. That counts as no
  // answer, and the loop asks again.
  const ask = (expression: string) =>
    devtools.send("Runtime.evaluate", { expression }).catch(() => undefined);
  // The flag lives on the old document's global object. While it is there the answer is 0, so the
  // mark of the load before isn't taken for the new one.
  await ask("isOld = true; location.reload()");
  for (;;) {
    await setTimeout(100);
    const answer = await ask(
      "globalThis.isOld ? 0 : performance.getEntriesByName('sign-in:usable')[0]?.startTime",
    );
    const usableAt: unknown = answer?.result.value;
    // The mark holds its own time since the navigation began, so asking only every 100 ms doesn't
    // make the result coarser.
    if (typeof usableAt === "number" && usableAt > 0) return usableAt;
  }
}

async function loadBlankPage(): Promise<number> {
  const profile = await mkdtemp(join(tmpdir(), "zumo-bench-"));
  const chromium = await startChromium({ profile, port: 0, headless: true, debuggingPort: undefined });
  const { session } = await openPage(chromium, { width: 1440, height: 960 });
  await session.send("Page.enable");
  await session.send("Page.setLifecycleEventsEnabled", { enabled: true });
  const ms = await median(runs, async () => {
    const painted = new Promise<void>((resolve) => {
      const hear = ({ name }: { readonly name: string }) => {
        if (name === "firstPaint") resolve();
      };
      // Has to listen before the navigation starts, or a quick paint could go unheard.
      session.on("Page.lifecycleEvent", hear);
    });
    const startedAt = performance.now();
    // The random number gives each load a new address.
    await session.send("Page.navigate", { url: `data:text/html,<p>${Math.random()}` });
    await painted;
    return performance.now() - startedAt;
  });
  chromium.process.kill("SIGKILL");
  // The folder is removed only once the process that writes to it has ended.
  await once(chromium.process, "exit");
  await rm(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  return ms;
}
