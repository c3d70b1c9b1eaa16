import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { launch, type Launched } from "~/e2e/launch.ts";
import { samplePeople } from "~/packages/samples/studio.ts";
import { startChromium } from "~/stand-ins/desktop/chromium.ts";
import { openPage } from "~/stand-ins/desktop/page.ts";
import { inTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 5;

export default {
  name: "Process start to the open chat, signed in",
  floor: "a blank page in the same Chromium",
  most: 1.5,
  measure: async () => {
    // In a single organization: who is in several is asked at every start which one to open.
    const zumo = await launch({ signedInAs: samplePeople[1].email });
    try {
      await zumo.page.getByRole("textbox", { name: "Instruction for Zumo" }).waitFor();
      return await inTurns(
        runs,
        () => startApp(zumo),
        () => inFolder(startBlankPage),
      );
    } finally {
      await zumo.close();
    }
  },
} satisfies Benchmark;

async function inFolder(measure: (folder: string) => Promise<number>): Promise<number> {
  const folder = await mkdtemp(join(tmpdir(), "zumo-bench-"));
  try {
    return await measure(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  }
}

/** From the start of the main process until the messages can be read. */
async function startApp(zumo: Launched): Promise<number> {
  await zumo.restart();
  const startedAt = await zumo.app.evaluate(() => performance.timeOrigin);
  await zumo.page.waitForFunction(() => performance.getEntriesByName("chat:shown").length > 0);
  const shownAt = await zumo.page.evaluate(
    () => performance.timeOrigin + performance.getEntriesByName("chat:shown")[0]!.startTime,
  );
  return shownAt - startedAt;
}

async function startBlankPage(folder: string): Promise<number> {
  const startedAt = performance.now();
  const chromium = await startChromium({
    profile: folder,
    port: 0,
    headless: true,
    debuggingPort: undefined,
  });
  const { session } = await openPage(chromium, { width: 1440, height: 960 });
  const painted = new Promise<void>((resolve) =>
    session.on("Page.lifecycleEvent", ({ name }) => {
      if (name === "firstPaint") resolve();
    }),
  );
  await session.send("Page.enable");
  await session.send("Page.setLifecycleEventsEnabled", { enabled: true });
  await session.send("Page.navigate", { url: "data:text/html,<p>blank" });
  await painted;
  const ms = performance.now() - startedAt;
  chromium.process.kill("SIGKILL");
  await once(chromium.process, "exit");
  return ms;
}
