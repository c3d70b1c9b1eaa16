/*
 * Plays Electron's `app` object in an ordinary Node process. What it knows comes from the parsed
 * command line and its manifest, while windows and other processes are reached through the runtime
 * it is given. Its life runs in one direction: the app's code is loaded, the browser has started,
 * `ready` is announced, and later a quit asks listeners and windows before the process ends. A
 * relaunch is only noted, and carried out at that end.
 */
import { spawn } from "node:child_process";
import { homedir, tmpdir } from "node:os";
import { join } from "node:path";
import type { App as ElectronApp, ProcessMetric, RelaunchOptions } from "electron";
import type { CommandLine } from "./command-line.ts";
import { complete } from "./complete.ts";
import { preventable } from "./event.ts";
import { becomeReady, comesBeforeReady } from "./readiness.ts";
import { singleInstance } from "./single-instance.ts";
import { Surface } from "./surface.ts";
import { dock } from "./surfaces/dock.ts";
import { loginItems } from "./surfaces/login-items.ts";

type PathName = Parameters<ElectronApp["getPath"]>[0];
type Members =
  | "name"
  | "isPackaged"
  | "badgeCount"
  | "getVersion"
  | "getAppPath"
  | "getPath"
  | "setPath"
  | "getLocale"
  | "getPreferredSystemLanguages"
  | "isReady"
  | "whenReady"
  | "setBadgeCount"
  | "focus"
  | "getLoginItemSettings"
  | "setLoginItemSettings"
  | "requestSingleInstanceLock"
  | "releaseSingleInstanceLock"
  | "relaunch"
  | "quit"
  | "exit";

/** What the app's life depends on besides itself. */
interface Runtime {
  /** Resolves to false when a window stays open. */
  closeWindows(): Promise<boolean>;
  processes(): readonly Pick<ProcessMetric, "pid" | "type" | "name">[];
  /** Ends everything this process started. */
  end(): Promise<void>;
}

export class App extends Surface implements Pick<ElectronApp, Members> {
  /**
   * Read anew by `getPath`, so changing it moves the data and log folders that have no path set.
   */
  name: string;
  badgeCount = 0;
  readonly isPackaged: boolean;
  readonly dock = process.platform === "darwin" ? dock : undefined;
  readonly commandLine;
  /**
   * True while windows are being closed for a quit, and false again if the quit is called off.
   */
  quitting = false;
  private readonly start: CommandLine;
  private readonly runtime: Runtime;
  /**
   * Paths set by the app, which win over the ones derived in `getPath`.
   */
  private readonly paths = new Map<string, string>();
  private readonly instance;
  private readonly loginItems;
  private ready = false;
  private exiting = false;
  private relaunching: RelaunchOptions | undefined;
  /**
   * Field initializers run right after `super`, so both listeners are in place before anyone
   * outside can emit these events.
   */
  private readonly readiness = new Promise<void>((resolve) => this.once("stand-in:started", resolve));
  /** The app's own code has run to its end, whatever it awaits on the way. */
  private readonly loading = new Promise<void>((resolve) => this.once("stand-in:loaded", resolve));

  constructor(start: CommandLine, runtime: Runtime) {
    super("app");
    this.start = start;
    this.runtime = runtime;
    this.name = start.manifest.productName ?? start.manifest.name;
    this.isPackaged = start.isPackaged;
    this.commandLine = commandLine(start.argv);
    this.loginItems = loginItems(start.executable);
    this.instance = singleInstance(start.userData, ({ argv, cwd }) =>
      this.emit("second-instance", preventable(), argv, cwd, undefined),
    );
  }

  /** The browser runs: what waited for it goes on, as soon as the app is loaded. */
  async started(): Promise<void> {
    await this.loading;
    // Set before the events, so that `isReady` is already true for their listeners. Listeners of
    // `ready` run before code that awaits `whenReady`, since a resolved promise continues only
    // after the current code.
    this.ready = true;
    becomeReady();
    this.emit("stand-in:started");
    this.emit("ready", preventable(), {});
  }

  getName(): string {
    return this.name;
  }

  getVersion(): string {
    return this.start.manifest.version ?? "0.0.0";
  }

  getAppPath(): string {
    return this.start.folder;
  }

  /**
   * Derived paths go through `getPath` again, so setting "appData" also moves "userData" and what
   * lies below it. For an app named Zumo, without settings, "userData" is ~/.config/Zumo,
   * "downloads" is ~/Downloads, and a name without a case of its own becomes a folder in
   * "userData".
   */
  getPath(name: PathName): string {
    const set = this.paths.get(name);
    if (set) return set;
    const home = homedir();
    switch (name) {
      case "home":
        return home;
      case "temp":
        return tmpdir();
      case "exe":
        return this.start.executable;
      case "appData":
        // With `||`, an empty variable counts as unset too.
        return process.env["XDG_CONFIG_HOME"] || join(home, ".config");
      case "userData":
        return join(this.getPath("appData"), this.name);
      case "logs":
        return process.platform === "darwin"
          ? join(home, "Library/Logs", this.name)
          : join(this.getPath("userData"), name);
      case "desktop":
      case "documents":
      case "downloads":
      case "music":
      case "pictures":
      case "videos":
        return join(home, name.charAt(0).toUpperCase() + name.slice(1));
      default:
        return join(this.getPath("userData"), name);
    }
  }

  setPath(name: string, path: string): void {
    this.paths.set(name, path);
  }

  getLocale(): string {
    return "en-US";
  }

  getPreferredSystemLanguages(): string[] {
    return ["en-US"];
  }

  isReady(): boolean {
    return this.ready;
  }

  whenReady(): Promise<void> {
    return this.readiness;
  }

  enableSandbox(): void {
    comesBeforeReady("app.enableSandbox");
  }

  focus(): void {}
  hide(): void {}
  show(): void {}

  setBadgeCount(count = 0): boolean {
    this.badgeCount = count;
    return true;
  }

  getBadgeCount(): number {
    return this.badgeCount;
  }

  getLoginItemSettings(options?: Parameters<ElectronApp["getLoginItemSettings"]>[0]) {
    return this.loginItems.get(options);
  }

  setLoginItemSettings(settings: Parameters<ElectronApp["setLoginItemSettings"]>[0]): void {
    this.loginItems.set(settings);
  }

  /**
   * Lists this process first, as the browser, then those of the runtime. Memory is reported as 0
   * for each.
   */
  getAppMetrics() {
    const memory = { workingSetSize: 0, peakWorkingSetSize: 0 };
    const own = { pid: process.pid, type: "Browser", name: this.name };
    return [own, ...this.runtime.processes()].map((one) => ({ ...one, memory }));
  }

  requestSingleInstanceLock(): boolean {
    return this.instance.request({ argv: [...this.start.argv], cwd: process.cwd() });
  }

  hasSingleInstanceLock(): boolean {
    return this.instance.held();
  }

  releaseSingleInstanceLock(): void {
    this.instance.release();
  }

  /**
   * Starts nothing yet: `exit` reads the options. If a quit is called off, they stay for the next
   * one.
   */
  relaunch(options: RelaunchOptions = {}): void {
    this.relaunching = options;
  }

  /**
   * Returns at once, while the quit goes on in the background.
   */
  quit(): void {
    void this.quitInOrder();
  }

  /** Ends without asking anyone. The next start may use the data folder as soon as this process is gone. */
  exit(code = 0): void {
    // A second call changes nothing, so the code of the first one stands.
    if (this.exiting) return;
    this.exiting = true;
    void this.runtime.end().then(() => {
      // Released before the new process is spawned, so that it can get the lock.
      this.instance.release();
      if (this.relaunching) {
        // The first item of argv is left out, because `execPath` takes its place.
        const { execPath = this.start.executable, args = this.start.argv.slice(1) } = this.relaunching;
        // Detached, without shared output and unreferenced, the new process can outlive this one.
        spawn(execPath, [...args], { detached: true, stdio: "ignore" }).unref();
      }
      process.exit(code);
    });
  }

  /**
   * Asks in Electron's order: `before-quit`, the windows, `will-quit`, then `quit`. Preventing
   * either of the first two events or keeping a window open ends the quit, and the app runs on.
   */
  private async quitInOrder(): Promise<void> {
    const asked = preventable();
    this.emit("before-quit", asked);
    if (asked.defaultPrevented) return;
    this.quitting = true;
    const closed = await this.runtime.closeWindows();
    const last = preventable();
    // With a window still open, `will-quit` isn't sent, and the check below calls the quit off.
    if (closed) this.emit("will-quit", last);
    if (!closed || last.defaultPrevented) {
      this.quitting = false;
      return;
    }
    this.emit("quit", preventable(), 0);
    this.exit();
  }
}

/**
 * Looks switches up among those added by the app first, then in argv. "--proxy" matches "--proxy"
 * and "--proxy=x", but not "--proxy-server".
 */
function commandLine(argv: readonly string[]) {
  const added = new Map<string, string>();
  const given = (name: string) => argv.find((one) => one === `--${name}` || one.startsWith(`--${name}=`));
  return complete("app.commandLine", {
    appendSwitch: (name: string, value = "") => void added.set(name, value),
    appendArgument() {},
    hasSwitch: (name: string) => added.has(name) || !!given(name),
    // Only the first "=" separates name and value: "--rules=a=b" gives "a=b". A switch without a
    // value gives "", and so does a missing one; `hasSwitch` tells them apart.
    getSwitchValue: (name: string) => added.get(name) ?? given(name)?.split("=").slice(1).join("=") ?? "",
  });
}
