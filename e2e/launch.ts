import { mkdtemp, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "@playwright/test";
import { type RunningCloud, startCloud } from "~/stand-ins/cloud/start-cloud.ts";

/** The framework's own program on a Mac, the stand-in's elsewhere. */
export const executablePath =
  process.env["ZUMO_ELECTRON"] ?? join(import.meta.dirname, "../stand-ins/desktop/electron");

export interface Launched {
  readonly app: ElectronApplication;
  readonly page: Page;
  readonly cloud: RunningCloud;
  /** The app's user-data folder; a second start with it meets the first. */
  readonly data: string;
  /** The lines of the main process's log so far. */
  readonly log: () => Promise<readonly LogLine[]>;
  readonly close: () => Promise<void>;
}

interface LogLine {
  readonly event: string;
  readonly [detail: string]: unknown;
}

/** Starts the built app with a local service of its own, both on fresh folders. */
export async function launch(environment: Readonly<Record<string, string>> = {}): Promise<Launched> {
  const folder = await mkdtemp(join(tmpdir(), "zumo-e2e-"));
  const data = join(folder, "app");
  const cloud = await startCloud({ port: 0, data: join(folder, "cloud") });
  const app = await _electron.launch({
    executablePath,
    args: [".", `--user-data-dir=${data}`],
    env: environmentFor(folder, { ZUMO_API_URL: cloud.origin, ...environment }),
    colorScheme: null,
  });
  const page = await app.firstWindow();
  // The window opens on an empty document first.
  await page.waitForURL(/login/);
  const logs = await app.evaluate((electron) => electron.app.getPath("logs"));
  return {
    app,
    page,
    cloud,
    data,
    log: async () =>
      (await readFile(join(logs, "main.log"), "utf8"))
        .trim()
        .split("\n")
        .map((line) => JSON.parse(line) as LogLine),
    async close() {
      await app.close();
      await cloud.close();
      // The browser may still be writing as it ends.
      await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}

/** A home folder of its own keeps the person's files and logs out of tests. */
export function environmentFor(
  home: string,
  environment: Readonly<Record<string, string>>,
): Record<string, string> {
  return {
    ...(process.env as Record<string, string>),
    STAND_IN_PLATFORM: "darwin",
    HOME: home,
    ...environment,
  };
}
