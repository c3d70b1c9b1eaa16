/*
 * Drives one Chromium page over the DevTools protocol behind members of Electron's webContents.
 * The constructor starts opening the page, and work that needs the browser waits on that one
 * `page` promise, which resolves once `prepare` has wired the browser's events to the fields and
 * emits here. Messages from the page's own scripts come another way: over a socket per document,
 * which `joinDocument` matches to the main frame and `receive` sorts. The map of open pages also
 * decides which pages count as destroyed.
 */
import type { BrowserWindowConstructorOptions, WebContents as Electron } from "electron";
import { fromBrowser, toBrowser } from "./addresses.ts";
import { acceptDocuments, refuseDocuments, socketPath } from "./browser.ts";
import type { Chromium } from "./chromium.ts";
import { complete } from "./complete.ts";
import { preventable } from "./event.ts";
import { ipcMain } from "./ipc-main.ts";
import { LoadError, loadErrorCode, type LoadErrorCode } from "./load-error.ts";
import { navigationEvent, refuseThisMachine, watchNavigation } from "./navigation.ts";
import { companionScript, preloadScript } from "./page-scripts.ts";
import type { PermissionQuestion } from "./page-values.ts";
import { openPage, type Page } from "./page.ts";
import { session } from "./session.ts";
import { Surface } from "./surface.ts";
import { Menu } from "./surfaces/menu.ts";
import { nativeTheme } from "./surfaces/native-theme.ts";
import { WebFrameMain } from "./web-frame.ts";
import type { WebSocket } from "./web-socket.ts";

type WindowOpenHandler = Parameters<Electron["setWindowOpenHandler"]>[0];
type Members = "id" | "getURL" | "getTitle" | "isCrashed" | "isDestroyed" | "loadURL" | "reload" | "send";

/** Pages open now. */
const openContents = new Map<number, WebContents>();
/**
 * Raised before use, so the first page gets 1 and the id of an ended page is not given out again.
 */
let lastId = 0;

export class WebContents extends Surface implements Pick<Electron, Members> {
  readonly id = ++lastId;
  readonly session = session.defaultSession;
  /**
   * Resolves only after `prepare`, so whoever awaits it finds the listeners attached and the
   * preload scripts registered.
   */
  readonly page: Promise<Page>;
  targetId = "";
  /** One object for every document that the page ever shows. */
  readonly mainFrame = new WebFrameMain(() => this.url);
  readonly navigationHistory = complete("navigationHistory", {
    clear: () => this.tell(({ session: devtools }) => devtools.send("Page.resetNavigationHistory")),
    canGoBack: () => false,
    canGoForward: () => false,
    length: () => 1,
  });
  /**
   * Falsy until the first navigation commits. Load, paint and unload handling check it to ignore
   * whatever the page reports before then.
   */
  private url = "";
  private title = "";
  private crashed = false;
  /**
   * A count rather than a flag, because calls to `loadURL` may overlap.
   */
  private loadsRunning = 0;
  /**
   * Set when the navigation watcher has already reported the failure of a running load, so that
   * `load` doesn't report it again from the answer to "Page.navigate".
   */
  private missing = false;
  /** The page was asked by script and may go; the browser's own question needs no second answer. */
  private mayLeave = false;
  private openHandler: WindowOpenHandler | undefined;
  /** Sockets by the time at which their documents began, until the main frame is known to show them. */
  private readonly unjoined = new Map<string, WebSocket>();

  constructor(
    chromium: Promise<Chromium>,
    { width = 800, height = 600, x, y, webPreferences = {} }: BrowserWindowConstructorOptions,
  ) {
    super("webContents");
    openContents.set(this.id, this);
    // The socket may arrive before or after the commit of its document is heard of. It waits in
    // the map under the document's start time, and a join is tried from here and again from
    // `committed`.
    acceptDocuments(this.id, (begunAt, socket) => {
      this.unjoined.set(begunAt, socket);
      socket.on("close", () => this.unjoined.delete(begunAt));
      void this.joinDocument();
    });
    this.page = chromium
      .then((browser) => openPage(browser, { width, height, left: x, top: y }))
      .then(async (page) => {
        this.targetId = page.targetId;
        await this.prepare(page, webPreferences);
        return page;
      });
    // Keeps a failed start from counting as an unhandled rejection. Those who await `page` still
    // get the error.
    this.page.catch(() => {});
  }

  getURL(): string {
    return this.url;
  }

  getTitle(): string {
    return this.title;
  }

  isCrashed(): boolean {
    return this.crashed;
  }

  isDestroyed(): boolean {
    return !openContents.has(this.id);
  }

  /**
   * True until "Page.navigate" is answered, not until the document has finished loading.
   */
  isLoading(): boolean {
    return this.loadsRunning > 0;
  }

  /** Resolves when the document has loaded. A caller may leave the failure to the "did-fail-load" event. */
  loadURL(url: string): Promise<void> {
    const loaded = this.load(url);
    // Marks the rejection as handled on a side branch; the returned promise still rejects for a
    // caller that awaits it.
    loaded.catch(() => {});
    return loaded;
  }

  reload(): void {
    this.tell(async ({ session: devtools }) => {
      if (!(await this.refusesToUnload())) await devtools.send("Page.reload");
    });
  }

  /**
   * Waits for a promise that the expression yields and returns its result by value, so
   * `Promise.resolve(2)` gives 2. What the page throws becomes an Error here.
   */
  async executeJavaScript(expression: string): Promise<unknown> {
    const { session: devtools } = await this.page;
    const { result, exceptionDetails } = await devtools.send("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  send(channel: string, ...args: readonly unknown[]): void {
    this.mainFrame.send(channel, ...args);
  }

  postMessage(channel: string, message: unknown, transfer?: readonly unknown[]): void {
    this.mainFrame.postMessage(channel, message, transfer);
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.openHandler = handler;
  }

  setWebRTCIPHandlingPolicy(): void {}
  replaceMisspelling(): void {}

  /** Closes the page's window. */
  close({ waitForBeforeUnload = false } = {}): void {
    // Only emits. Nothing here closes the page or calls `end`.
    this.emit("stand-in:close", waitForBeforeUnload);
  }

  /** Whether the page, asked as a browser would ask it, wants to stay. */
  async refusesToUnload(): Promise<boolean> {
    // A crashed page can't answer, and one without a document has nothing to ask.
    if (this.crashed || !this.url) return false;
    // A question that fails counts as consent, so a broken page can't block leaving.
    const stays = await this.executeJavaScript(askToUnload).catch(() => false);
    // The app is asked only if the page wants to stay. If the app then prevents
    // "will-prevent-unload", `mayLeave` becomes true and this returns false; otherwise the caller
    // gives up. The flag stays set so that the browser's own dialog is accepted without asking
    // again.
    this.mayLeave = !stays || this.overrulesPage();
    return !this.mayLeave;
  }

  /** The page is gone, or is about to be. */
  end(): void {
    // Deleting first makes a second call do nothing, and listeners of "destroyed" already find
    // `isDestroyed()` true.
    if (!openContents.delete(this.id)) return;
    refuseDocuments(this.id);
    nativeTheme.off("updated", this.applyTheme);
    this.mainFrame.detach();
    // Also rejects the loads that still wait in `expectLoad`.
    this.emit("destroyed");
  }

  runCommand(command: string): void {
    this.tell(({ session: devtools }) =>
      devtools.send("Input.dispatchKeyEvent", { type: "keyDown", commands: [command] }),
    );
  }

  private async load(url: string): Promise<void> {
    const page = await this.page;
    const { session: devtools } = page;
    // Thrown directly instead of through `fail`, so no "did-fail-load" is emitted and other
    // waiting loads are left alone.
    if (await this.refusesToUnload()) throw new LoadError("ERR_ABORTED", url);
    await this.session.useOriginOf(url);
    if (url.startsWith("app:") && !(await this.session.reachesThisMachine())) await refuseThisMachine(page);
    // The listeners must be there before the command goes out, since its events may come before
    // its answer.
    const load = this.expectLoad(url);
    this.loadsRunning++;
    try {
      const { errorText, loaderId } = await devtools.send("Page.navigate", { url: toBrowser(url) });
      // A missing file was reported while its load was held.
      if (errorText && !this.missing) this.fail(loadErrorCode(errorText), url);
      // Without a loader only the fragment changed.
      if (!errorText && !loaderId) load.forget();
    } finally {
      // Reset even if the command throws; a flag left set would hide the next load's error.
      this.missing = false;
      this.loadsRunning--;
    }
    // Settles with the document's load event, a failure or the end of the page.
    await load.ended;
  }

  /** The end of the load that begins now. */
  private expectLoad(url: string) {
    // Aborting is the one way to clean up: it removes all four listeners and resolves. After a
    // rejection that resolve has no effect, so only the removal counts.
    const ending = new AbortController();
    const ended = new Promise<void>((resolve, reject) => {
      // If the old document finishes late, the order is finish, navigate, finish: the first finish
      // is ignored and the second one resolves.
      let committed = false;
      const listeners: Readonly<Record<string, (error?: unknown) => void>> = {
        "did-navigate": () => void (committed = true),
        // The document before this one may still report the end of its own load.
        "did-finish-load": () => committed && ending.abort(),
        "stand-in:failed": reject,
        destroyed: () => reject(new LoadError("ERR_ABORTED", url)),
      };
      for (const [event, listener] of Object.entries(listeners)) this.on(event, listener);
      ending.signal.addEventListener("abort", () => {
        for (const [event, listener] of Object.entries(listeners)) this.off(event, listener);
        resolve();
      });
    });
    ended.catch(() => ending.abort());
    return { ended, forget: () => ending.abort() };
  }

  /** Whether the app lets the page go that would rather stay. */
  private overrulesPage(): boolean {
    // Preventing this event means letting the page go, so `defaultPrevented` is the answer as it
    // stands.
    const event = preventable();
    this.emit("will-prevent-unload", event);
    return event.defaultPrevented;
  }

  private fail(code: LoadErrorCode, url: string): void {
    // The inner event comes first and rejects every load still waiting on this page. An aborted
    // load stops there; other codes also reach the app as "did-fail-load".
    const error = new LoadError(code, url);
    this.emit("stand-in:failed", error);
    if (code !== "ERR_ABORTED") this.emit("did-fail-load", preventable(), error.errno, code, url, true, 0, 0);
  }

  private async prepare(
    page: Page,
    preferences: NonNullable<BrowserWindowConstructorOptions["webPreferences"]>,
  ): Promise<void> {
    const { session: devtools, chromium, targetId, mainFrameId } = page;
    // Started here and awaited with the commands below, so `page` doesn't resolve before the
    // watcher is ready.
    const watching = watchNavigation(page, {
      isLoading: () => this.isLoading(),
      starting: (url, same) =>
        this.emit("did-start-navigation", navigationEvent(url, same, this.mainFrame), url, same, true, 0, 0),
      mayGo: (url) => {
        const event = navigationEvent(url, false, this.mainFrame);
        this.emit("will-navigate", event, url, false, true, 0, 0);
        return !event.defaultPrevented;
      },
      failed: (code, url) => {
        // Set only while a load runs, because only `load` clears it.
        this.missing = this.isLoading();
        this.fail(code, url);
      },
      // The document stays the same, so its socket, ports and crash state are left alone.
      moved: (url) => {
        this.url = url;
        this.emit("did-navigate-in-page", preventable(), url, true, 0, 0);
      },
      committed: (url) => {
        this.url = url;
        this.crashed = false;
        this.mayLeave = false;
        // Must come before "did-navigate": what a listener sends from there is then queued for the
        // new document instead of going to the old socket.
        this.mainFrame.showNext();
        this.emit("did-navigate", preventable(), url, 200, "OK");
        // Only now: what the document says must find the app knowing of it.
        void this.joinDocument();
      },
    });
    devtools.on("Page.domContentEventFired", () => {
      if (this.url) this.emit("dom-ready", preventable());
    });
    devtools.on("Page.loadEventFired", () => {
      if (this.url) this.emit("did-finish-load");
    });
    devtools.on("Page.lifecycleEvent", ({ frameId, name }) => {
      // Frames inside the page report their paints too; only the main one counts.
      if (frameId === mainFrameId && name === "firstPaint" && this.url) this.emit("stand-in:painted");
    });
    devtools.on("Page.javascriptDialogOpening", ({ type }) => {
      // Other dialogs, such as alerts, get no answer here.
      if (type !== "beforeunload") return;
      // With `mayLeave` set the question was settled by script. Otherwise the app is asked now,
      // and a refusal keeps the page where it is.
      const accept = this.mayLeave || this.overrulesPage();
      devtools.send("Page.handleJavaScriptDialog", { accept }).catch(() => {});
    });
    devtools.on("Page.windowOpen", ({ url }) => this.askToOpen(fromBrowser(url)));
    // Windows opened by this page are closed as soon as they appear; the app hears of the address
    // through "Page.windowOpen". Targets with another opener are left alone.
    chromium.devtools.on("Target.targetCreated", ({ targetInfo }) => {
      if (targetInfo.openerId === targetId)
        void chromium.devtools.send("Target.closeTarget", { targetId: targetInfo.targetId });
    });
    // The browser's session reports on all its targets, so each event has to be compared with this
    // page's id.
    chromium.devtools.on("Target.targetCrashed", (crash) => {
      if (crash.targetId === targetId) this.crash(crash.status, crash.errorCode);
    });
    chromium.devtools.on("Target.targetDestroyed", (gone) => {
      if (gone.targetId === targetId) this.emit("stand-in:gone");
    });
    nativeTheme.on("updated", this.applyTheme);
    const argv = [process.execPath, ...(preferences.additionalArguments ?? [])];
    const socket = socketPath(this.id);
    // The companion comes first: the preload script speaks to it at once.
    await Promise.all([
      watching,
      devtools.send("Page.enable"),
      devtools.send("Inspector.enable"),
      devtools.send("Page.setLifecycleEventsEnabled", { enabled: true }),
      this.emulateTheme(page),
      presentAsMac(page),
      devtools.send("Page.addScriptToEvaluateOnNewDocument", { source: companionScript() }),
      devtools.send("Page.addScriptToEvaluateOnNewDocument", {
        worldName: "preload",
        source: preloadScript({ socket, argv, platform: process.platform }, preferences.preload),
      }),
    ]);
  }

  /**
   * An arrow function in a field, so that `on` and `off` get the same function and `this` stays
   * bound.
   */
  private readonly applyTheme = (): void => {
    this.tell((page) => this.emulateTheme(page));
  };

  private emulateTheme({ session: devtools }: Page): Promise<unknown> {
    const value = nativeTheme.shouldUseDarkColors ? "dark" : "light";
    return devtools.send("Emulation.setEmulatedMedia", {
      features: [{ name: "prefers-color-scheme", value }],
    });
  }

  private crash(status: string, exitCode: number): void {
    // Set before the event so that its listeners see `isCrashed()` true. The frame is not
    // detached: the next commit clears the flag and the page goes on.
    this.crashed = true;
    this.mainFrame.releaseAll();
    this.emit("render-process-gone", preventable(), {
      reason: status === "killed" ? "killed" : "crashed",
      exitCode,
    });
  }

  /** Joins the main frame to its document's socket, whichever of the two was heard of first. */
  private async joinDocument(): Promise<void> {
    // The document is held from before the wait, so a start time that arrives late is written to
    // the document it was asked for.
    const { mainFrame } = this;
    const { document } = mainFrame;
    // A failed question leaves the time undefined, so the next attempt asks again.
    document.begunAt ??= await this.executeJavaScript("performance.timeOrigin").then(String, () => undefined);
    const socket = this.unjoined.get(document.begunAt ?? "");
    // By now another document may be there, which is joined when it is heard of.
    if (!socket || document !== mainFrame.document) return;
    // Two attempts for one document may overlap. Nothing waits between lookup and removal, so only
    // the first connects.
    this.unjoined.delete(document.begunAt!);
    mainFrame.connect(socket, (channel, args) => this.receive(mainFrame, channel, args));
  }

  private receive(frame: WebFrameMain, channel: string, args: readonly unknown[]): void {
    if (!channel.startsWith("stand-in:"))
      ipcMain.emit(channel, preventable({ sender: this, senderFrame: frame, ports: [] }), ...args);
    else if (channel === "stand-in:ask") void this.answer(args[0] as PermissionQuestion);
    else if (channel === "stand-in:open") this.askToOpen(fromBrowser(args[0] as string));
    else if (channel === "stand-in:context-menu") this.emit("context-menu", preventable(), args[0]);
    else if (channel === "stand-in:command-key") Menu.getApplicationMenu()?.press(args[0] as string);
    else if (channel === "stand-in:title") {
      // Stored before the event, so `getTitle()` agrees with what listeners are told.
      this.title = args[0] as string;
      this.emit("page-title-updated", preventable(), this.title, true);
    } else this.emit(channel);
  }

  private async answer(question: PermissionQuestion): Promise<void> {
    const answer = await this.session.answer(question);
    // The page may end while the session decides, and sending through a detached frame would
    // throw.
    if (!this.isDestroyed()) this.mainFrame.send("stand-in:answered", { id: question.id, ...answer });
  }

  private askToOpen(url: string): void {
    // The handler's return value is dropped, and without a handler the request ends here.
    this.openHandler?.({ url, frameName: "", features: "", disposition: "foreground-tab" } as never);
  }

  /** Sends something to the page that nobody waits for. The page may be gone by then. */
  tell(send: (page: Page) => Promise<unknown>): void {
    // Swallows a failed start of the page as well as a failed command.
    this.page.then(send).catch(() => {});
  }
}

/** On a played Mac, pages find a Mac's browser, and so name and take a Mac's keys. */
async function presentAsMac({ chromium, session: devtools }: Page): Promise<void> {
  if (process.platform !== "darwin") return;
  // The browser's own version stays in the string; only the system part changes, such as "(X11;
  // Linux x86_64)" to "(Macintosh; Intel Mac OS X 10_15_7)".
  const { userAgent } = await chromium.devtools.send("Browser.getVersion");
  await devtools.send("Emulation.setUserAgentOverride", {
    userAgent: userAgent.replace(/\(X11;[^)]*\)/, "(Macintosh; Intel Mac OS X 10_15_7)"),
    platform: "MacIntel",
  });
}

/** Browsers ask only pages that a person has used. Asking by script keeps the question away from debuggers. */
const askToUnload = `(() => {
  if (!navigator.userActivation.hasBeenActive) return false;
  const event = new Event("beforeunload", { cancelable: true });
  Object.defineProperty(event, "returnValue", { value: "", writable: true });
  return !dispatchEvent(event) || event.returnValue !== "";
})()`;

export const webContents = complete("webContents", {
  // In the order in which the pages were created, without the ended ones.
  getAllWebContents: () => [...openContents.values()],
  fromId: (id: number) => openContents.get(id),
  fromDevToolsTargetId: (targetId: string) =>
    [...openContents.values()].find((one) => one.targetId === targetId),
});
