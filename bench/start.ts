import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, readFileSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { environmentFor, executablePath } from "~/e2e/launch.ts";
import { startChromium } from "~/stand-ins/desktop/chromium.ts";
import { openPage } from "~/stand-ins/desktop/page.ts";
import { inTurns } from "./measure.ts";
import type { Benchmark } from "./run.ts";

const runs = 5;

export default {
  name: "Process start to first painted page",
  floor: "a blank page in the same Chromium",
  measure: () =>
    inTurns(
      runs,
      () => inFolder(startApp),
      () => inFolder(startBlankPage),
    ),
} satisfies Benchmark;

async function inFolder(measure: (folder: string) => Promise<number>): Promise<number> {
  const folder = await mkdtemp(join(tmpdir(), "zumo-bench-"));
  try {
    return await measure(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  }
}

/** Nothing is attached to the app: it tells the moment in its own log. */
async function startApp(folder: string): Promise<number> {
  const startedAt = Date.now();
  const app = spawn(executablePath, [".", `--user-data-dir=${folder}`], {
    env: environmentFor(folder, {}),
    stdio: "ignore",
  });
  const log = join(folder, "logs/main.log");
  let painted: string | undefined;
  while (!painted) {
    await wait(5);
    const lines = existsSync(log) ? readFileSync(log, "utf8").split("\n") : [];
    painted = lines.find((line) => line.includes('"window:painted"'));
  }
  app.kill();
  await once(app, "exit");
  return Date.parse((JSON.parse(painted) as { readonly at: string }).at) - startedAt;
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
