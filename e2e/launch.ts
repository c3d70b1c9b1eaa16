import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, test as base, type ElectronApplication, type Page } from "@playwright/test";
import { startCloud, type RunningCloud } from "~/stand-ins/cloud/start-cloud.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { findChromium, findHeadlessChromium } from "~/stand-ins/desktop/find-chromium.mjs";
import { patienceMs } from "~/tests/patience.ts";
import { type Relay, startRelay } from "./relay.ts";
import { stubSystem, type SystemStubs } from "./system-stubs.ts";

const root = join(import.meta.dirname, "..");

/** The framework's own program on a Mac, the stand-in's elsewhere. */
export const executablePath =
  process.platform === "darwin"
    ? (createRequire(import.meta.url)("electron") as string)
    : join(root, "stand-ins/desktop/electron");

export interface LaunchOptions {
  /** The address of a sample person, who then needs no code. */
  readonly signedInAs?: string;
  /** The service of another app, for two people who work together. */
  readonly service?: RunningCloud;
  /** Puts something between the app and the service that can break their calls. */
  readonly relayed?: boolean;
  /** Has a daemon, so that the played Mac can be one of the person's computers. */
  readonly thisMac?: boolean;
  /** How long the agent takes: 1 is lifelike. Tests that do something while it works may need that. */
  readonly pace?: number;
  readonly arguments?: readonly string[];
  readonly environment?: Readonly<Record<string, string>>;
}

/** The built app with a service and folders of its own. */
export interface Launched extends SystemStubs {
  readonly app: ElectronApplication;
  /** The app window's page. */
  readonly page: Page;
  readonly cloud: RunningCloud;
  /** Only there when the app was launched with it. */
  readonly relay: Relay | undefined;
  /** The session that the person signed in with, for a client beside the app; empty for none. */
  readonly token: string;
  /** The home folder of the person. */
  readonly home: string;
  /** The app's user-data folder; a second start with it meets the first. */
  readonly data: string;
  /** The folder of its logs. */
  readonly logs: string;
  /** What the app is started with, for a start that no test looks into. */
  readonly program: Program;
  /** What the main process or the engine has logged so far. */
  readonly log: (name?: "main" | "engine") => readonly LogLine[];
  /** Ends the engine process as a crash would. */
  readonly killEngine: () => Promise<void>;
  /** Loads the page again. Its route has no file, so the app loads it anew as a route. */
  readonly reload: () => Promise<void>;
  /** Quits the app and starts it again on the same folders. */
  readonly restart: () => Promise<void>;
  readonly close: () => Promise<void>;
}

export interface Program {
  readonly args: readonly string[];
  readonly cwd: string;
  readonly env: Readonly<Record<string, string>>;
}

interface LogLine {
  readonly event: string;
  readonly [detail: string]: unknown;
}

const open = new Set<Launched>();

/** Closes what a test leaves open, and shows the app's logs when it failed. */
export const test = base.extend<{ readonly tidy: void }>({
  tidy: [
    // oxlint-disable-next-line no-empty-pattern -- Playwright reads the names of fixtures from this pattern.
    async ({}, use, info) => {
      const before = new Set(open);
      await use();
      for (const one of open) {
        if (info.status !== info.expectedStatus)
          for (const name of ["main", "engine"] as const)
            await info.attach(`${name}.log`, { body: readLog(one.logs, name), contentType: "text/plain" });
        if (!before.has(one)) await one.close();
      }
    },
    { auto: true },
  ],
});

/** Starts an app whose actions wait as long as the tests do. */
export async function startProgram(
  program: Parameters<typeof _electron.launch>[0],
): Promise<ElectronApplication> {
  const app = await _electron.launch({
    ...program,
    timeout: patienceMs,
    // Numbers and dates are written in the language of the system.
    locale: "en-US",
    // The app's own theme decides.
    colorScheme: null,
  });
  app.context().setDefaultTimeout(patienceMs);
  return app;
}

export async function firstPage(app: ElectronApplication): Promise<Page> {
  const page = await app.firstWindow({ timeout: patienceMs });
  // The window opens on an empty document first.
  await page.waitForURL((url) => url.host !== "");
  return page;
}

export async function launch(options: LaunchOptions = {}): Promise<Launched> {
  const folder = mkdtempSync(join(tmpdir(), "zumo-"));
  const data = join(folder, "app");
  const cloud =
    options.service ??
    (await startCloud({ port: 0, data: join(folder, "cloud"), pace: options.pace ?? 0.5 }));
  const relay = options.relayed ? await startRelay(cloud.origin) : undefined;
  const api = relay?.origin ?? cloud.origin;
  const token = options.signedInAs ? await signIn(cloud.origin, options.signedInAs) : "";
  if (token) {
    mkdirSync(data);
    writeFileSync(join(data, `session-${encodeURIComponent(api)}`), token);
  }

  const program = {
    // The keychain of a home folder that is new would be asked for in a box of the system.
    args: [".", `--user-data-dir=${data}`, "--use-mock-keychain", ...(options.arguments ?? [])],
    cwd: root,
    env: environmentFor(folder, {
      ZUMO_API_URL: api,
      ZUMO_BYTE_ORIGIN: cloud.origin,
      ZUMO_WEBSITE: cloud.origin,
      ...(options.thisMac && {
        ZUMO_ZMD: join(root, "stand-ins/mac/runtime/MacOS/zmd"),
        STAND_IN_MAC: join(folder, "mac"),
      }),
      ...options.environment,
    }),
  };
  let logs = "";
  async function start() {
    const app = await startProgram({ executablePath, ...program });
    const systemStubs = await stubSystem(app);
    logs = await app.evaluate((electron) => electron.app.getPath("logs"));
    return { app, page: await firstPage(app), logs, ...systemStubs };
  }
  const started = await start().catch(async (error: unknown) => {
    await relay?.close();
    if (!options.service) await cloud.close();
    throw new Error(`The app didn't start.\n${readLog(logs, "main")}${readLog(logs, "engine")}`, {
      cause: error,
    });
  });

  const launched: Launched = {
    ...started,
    cloud,
    relay,
    token,
    home: folder,
    data,
    program,
    log: (name = "main") =>
      readLog(launched.logs, name)
        .split("\n")
        .filter(Boolean)
        .map((line) => JSON.parse(line) as LogLine),
    async killEngine() {
      const processes = await launched.app.evaluate(({ app }) => app.getAppMetrics());
      process.kill(processes.find(({ name }) => name === "Zumo Engine")!.pid, "SIGKILL");
    },
    async reload() {
      await launched.page.evaluate(() => Object.assign(window, { isOld: true }));
      await launched.page.reload().catch(() => {});
      await launched.page.waitForFunction(() => !("isOld" in window) && "zumoDesktop" in window);
    },
    async restart() {
      await launched.app.close();
      Object.assign(launched, await start());
    },
    async close() {
      open.delete(launched);
      // Whatever a test leaves unsaved may go.
      await launched.answerNext(0).catch(() => {});
      await launched.app.close().catch(() => {});
      await relay?.close();
      if (!options.service) await cloud.close();
      // The browser may still be writing as it ends.
      await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
  open.add(launched);
  return launched;
}

/** The environment of an app that listens to people, or whose pages store something right before it quits. */
export const wholeBrowser = { CHROMIUM: findChromium() ?? "" };

/** A home folder of its own keeps the person's files, keys and logs out of tests. */
export function environmentFor(
  home: string,
  environment: Readonly<Record<string, string>>,
): Record<string, string> {
  return {
    ...(process.env as Record<string, string>),
    STAND_IN_PLATFORM: "darwin",
    STAND_IN_HEADLESS: "1",
    // What set-up has fetched lies in the person's own home.
    CHROMIUM: findHeadlessChromium() ?? "",
    HOME: home,
    // The same for a Mac's own programs.
    CFFIXED_USER_HOME: home,
    ...environment,
  };
}

function readLog(folder: string, name: string): string {
  const file = join(folder, `${name}.log`);
  return existsSync(file) ? readFileSync(file, "utf8") : "";
}
