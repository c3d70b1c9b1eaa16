import { readFileSync } from "node:fs";
import { basename, join } from "node:path";
import {
  app,
  BrowserWindow,
  ipcMain,
  powerMonitor,
  session,
  type UtilityProcess,
  type WebContents,
  type WebFrameMain,
} from "electron";
import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import { type Log, openLog } from "~/src/shared/log.ts";
import { channels, packagedOrigin } from "~/src/shared/page-messages.ts";
import { runTool } from "~/src/shared/tools.ts";
import { closeWindows } from "./installation/close-windows.ts";
import { type Configuration, readConfig, windowArgumentsOf } from "./config.ts";
import { copySurfaces } from "./installation/copy-surfaces.ts";
import type { Engine } from "./engine/supervisor.ts";
import { hostEngine } from "./engine/run-engine.ts";
import { updateInstaller } from "./installation/install.ts";
import { type InstalledCopy, installedCopy } from "./installation/installed-copy.ts";
import { acceptsLink } from "./links.ts";
import { type CrashReportSettings, readLaunch, testId } from "./manifest.ts";
import { applicationMenu } from "./surfaces/menu.ts";
import { website } from "./origins.ts";
import { trusted } from "./windows/page-address.ts";
import { pageQueue } from "./windows/page-queue.ts";
import { declareAppScheme, servePages } from "./windows/pages-source.ts";
import type { Phase } from "./phase.ts";
import { presence, showingChat } from "./windows/presence-sampler.ts";
import { progressWindow } from "./installation/progress-window.ts";
import { handedOverArgument, refuseCopy } from "./installation/refuse-copy.ts";
import { wakeNotice } from "./surfaces/wake.ts";
import { askToLeave, openExternal, rulePermissions, ruleWebContents } from "./windows/web-contents.ts";
import { appWindow, openWindow } from "./windows/window.ts";

/** Starts the app. It settles before the framework is ready, since the framework waits for this. */
export async function start(): Promise<void> {
  const log = openLog(app.getPath("logs"), "main");
  const root = app.getAppPath();
  const built = join(root, "dist");
  const executable = app.getPath("exe");
  const launch = readLaunch({
    manifestText: readFileSync(join(root, "package.json"), "utf8"),
    version: app.getVersion(),
    packaged: app.isPackaged,
    platform: process.platform,
    executable,
    environment: process.env,
  });
  const { scheme } = launch.manifest;
  const { home } = launch;
  const isRefused = home !== undefined && !launch.installed;
  const own = isRefused ? undefined : await startCrashReports(launch.crashReports, log);

  const configured = app.whenReady().then(() => readConfig(launch, executable, log));
  declareAppScheme();
  app.enableSandbox();
  if (!app.requestSingleInstanceLock()) {
    app.exit(0);
    return;
  }

  const phase: Phase = { started: false, refused: isRefused, updating: false, quitting: false };
  const isBusy = () => phase.refused || phase.updating;
  let origin: string = packagedOrigin;
  let api = "";
  let engine: Engine<UtilityProcess, WebFrameMain> | undefined;
  let samplePresence: ((force?: boolean) => void) | undefined;
  let installed: InstalledCopy | undefined;
  const isTrusted = (frame: WebFrameMain | null): frame is WebFrameMain => trusted(frame, origin);
  const queue = pageQueue<WebContents>((frame) => trusted(frame, origin));

  async function show(): Promise<BrowserWindow> {
    const config = await configured;
    return openWindow({
      address: origin === packagedOrigin ? `${origin}/#/login` : `${origin}/login`,
      preload: join(built, "preload/index.cjs"),
      arguments: windowArgumentsOf(config, scheme, own !== undefined),
      quiet: config.quiet,
    });
  }

  function showUnlessBusy(): void {
    if (!isBusy()) void show();
  }

  async function openLink(link: string, outside: boolean): Promise<void> {
    if (isBusy()) return;
    if (acceptsLink(link, scheme)) queue.keepLink({ link, outside });
    if (phase.started) queue.sendLink((await show()).webContents);
  }

  async function pageCommand(id: string): Promise<void> {
    if (!isBusy()) queue.command((await show()).webContents, id);
  }

  async function ready(config: Configuration): Promise<void> {
    api = config.api;
    if (isRefused) {
      await refuseCopy({
        home,
        bundle: launch.bundle,
        program: basename(executable),
        mainLog: join(app.getPath("logs"), "main.log"),
        log,
        run: runTool,
        surfaces: copySurfaces(),
      });
      return;
    }
    installed = installedCopy(launch, executable, log);
    if (config.renderer) {
      origin = config.renderer;
      void log("renderer:dev", { origin });
    }
    void log("start", { version: launch.version, framework: process.versions["electron"] });
    rulePermissions(session.defaultSession, origin);
    servePages(built, config);
    samplePresence = presence((current) => engine?.tell({ type: "presence", presence: current }), appWindow);

    const menu = applicationMenu({
      closeTab: (window) => void queue.runInPage(window.webContents, "files.close"),
      pageCommand: (id) => void pageCommand(id),
      helpCenter: () => openExternal(`${website}/docs`, config.api),
    });
    engine = hostEngine({
      launch,
      config,
      own,
      built,
      trayImages: config.devTray ?? join(root, "resources/tray"),
      log,
      phase,
      trusted: isTrusted,
      show: showUnlessBusy,
      openLink: (link) => void openLink(link, false),
      samplePresence: (force) => samplePresence?.(force),
      updateReady: menu.updateReady,
      install: updateInstaller({
        bundle: config.bundle,
        appId: config.appId,
        phase,
        log,
        run: runTool,
        closeWindows,
        progress: (title, text) => progressWindow(title, text, () => {}),
        showApp: showUnlessBusy,
        relaunch() {
          app.relaunch();
          app.quit();
        },
      }),
    });
    const woke = wakeNotice(() => {
      void log("woke");
      engine?.tell({ type: "woke" });
      for (const { webContents } of BrowserWindow.getAllWindows())
        if (isTrusted(webContents.mainFrame)) webContents.mainFrame.postMessage(channels.woke, null);
    });
    powerMonitor.on("resume", woke);
    powerMonitor.on("unlock-screen", woke);

    if (config.appId === testId && !config.quiet) void app.dock?.show();
    if (config.devIcon) app.dock?.setIcon(config.devIcon);

    phase.started = true;
    const window = await show();
    void log("window");
    window.once("ready-to-show", () => {
      void log("window:painted");
      installed?.scan(process.argv.includes(handedOverArgument));
    });
  }

  async function stop(error: unknown): Promise<void> {
    const reason = error instanceof Error ? error.message : String(error);
    process.stderr.write(`Zumo can’t start: ${reason}\n`);
    await log("config:invalid", { reason });
    app.exit(1);
  }

  ipcMain.on(channels.connectEngine, ({ senderFrame }) => {
    if (isTrusted(senderFrame)) engine?.connect(senderFrame);
  });
  ipcMain.on(channels.menuReady, ({ sender, senderFrame }) => {
    if (isTrusted(senderFrame)) queue.ready(sender, senderFrame);
  });
  ipcMain.on(channels.showingChat, ({ sender, senderFrame }, chat: unknown) => {
    if (!isTrusted(senderFrame)) return;
    showingChat(sender, chat);
    samplePresence?.();
  });
  ruleWebContents({
    log,
    api: () => api,
    origin: () => origin,
    leaving: queue.leaving,
    stays: queue.stays,
    left(contents) {
      queue.left(contents);
      showingChat(contents, "");
    },
    overrules() {
      // An update waits for unsaved work; it never asks to throw it away.
      if (phase.updating) return false;
      const leaves = askToLeave();
      // A page that stays also ends the attempt to quit, and the engine is kept running again.
      if (!leaves) phase.quitting = false;
      return leaves;
    },
  });

  app.on("open-url", (event, url) => {
    event.preventDefault();
    void openLink(url, true);
  });
  app.on("second-instance", () => {
    if (isBusy() || installed?.relaunchIfReplaced()) return;
    installed?.scan(true);
    showUnlessBusy();
  });
  app.on("activate", () => {
    if (isBusy() || installed?.relaunchIfReplaced()) return;
    if (!appWindow()) void show();
  });
  app.on("before-quit", () => void (phase.quitting = true));
  app.on("window-all-closed", () => {
    if (process.platform !== "darwin") app.quit();
  });
  process.on(
    "uncaughtException",
    (error) => void log("main:uncaught", { error: error.stack ?? String(error) }),
  );
  process.on("unhandledRejection", (reason) => void log("main:unhandled", { reason: String(reason) }));

  void configured.then(ready).catch(stop);
}

/** The client is loaded only when there is somewhere to report to. */
async function startCrashReports(
  settings: CrashReportSettings | undefined,
  log: Log,
): Promise<OwnFacts | undefined> {
  if (!settings?.dsn) return undefined;
  try {
    const { reportCrashes } = await import("./crash-reports/crash-reports.ts");
    return reportCrashes(settings);
  } catch (error) {
    void log("crash-reports:failed", { error: String(error) });
    return undefined;
  }
}
