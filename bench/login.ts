import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startChromium } from "~/stand-ins/desktop/chromium.ts";
import { openPage } from "~/stand-ins/desktop/page.ts";
import { inApp, median } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 7;

export default {
  name: "Page load to a usable sign-in page (at most the floor and 150 ms)",
  floor: "a blank page in the same Chromium",
  measure: async () => {
    const floorMs = await loadBlankPage();
    return inApp(async (zumo) => ({
      floorMs,
      ms: await median(runs, async () => {
        await zumo.reload();
        const field = zumo.page.getByLabel("Email address");
        await field.waitFor();
        // Noted by the page itself, so that the way to this program doesn't count.
        return zumo.page.evaluate(() => performance.getEntriesByName("sign-in:usable")[0]!.startTime);
      }),
    }));
  },
} satisfies Benchmark;

async function loadBlankPage(): Promise<number> {
  const profile = await mkdtemp(join(tmpdir(), "zumo-bench-"));
  const chromium = await startChromium({ profile, port: 0, headless: true, debuggable: false });
  const { session } = await openPage(chromium, { width: 1440, height: 960 });
  await session.send("Page.enable");
  await session.send("Page.setLifecycleEventsEnabled", { enabled: true });
  const ms = await median(runs, async () => {
    const painted = new Promise<void>((resolve) => {
      const hear = ({ name }: { readonly name: string }) => {
        if (name === "firstPaint") resolve();
      };
      session.on("Page.lifecycleEvent", hear);
    });
    const startedAt = performance.now();
    await session.send("Page.navigate", { url: `data:text/html,<p>${Math.random()}` });
    await painted;
    return performance.now() - startedAt;
  });
  chromium.process.kill("SIGKILL");
  await once(chromium.process, "exit");
  await rm(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  return ms;
}
