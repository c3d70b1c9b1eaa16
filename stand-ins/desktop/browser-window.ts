/*
 * Gives the app a window that it can open, move, focus and close, while a Chromium target does the
 * displaying. The constructor pairs the window with a WebContents and enters it in a module-wide
 * set; being in that set is what makes a window count as not destroyed. Calls change local fields
 * at once, and where the browser must know, the change is sent without waiting, so getters answer
 * from the fields. News from the page comes back as events that followPage listens to. Closing
 * ends in forget, which may also end the app. BrowserWindow.parts must be set before the first
 * window is made.
 */
import type { BrowserWindow as Electron, BrowserWindowConstructorOptions, Rectangle } from "electron";
import type { App } from "./app.ts";
import type { Chromium } from "./chromium.ts";
import { preventable } from "./event.ts";
import { needsReady } from "./readiness.ts";
import { Surface } from "./surface.ts";
import { focusedWindow, setFocusedWindow, type ShownWindow } from "./surfaces/focus.ts";
import { WebContents } from "./web-contents.ts";

/**
 * Members listed here must fit Electron's own signatures, or the class doesn't compile. Those left
 * out, such as focus and close, aren't checked against Electron.
 */
type Members =
  | "id"
  | "loadURL"
  | "isDestroyed"
  | "isVisible"
  | "isFocused"
  | "isMinimized"
  | "isFullScreen"
  | "getBounds"
  | "getNormalBounds"
  | "setBounds"
  | "restore"
  | "maximize"
  | "getTitle"
  | "setTitle"
  | "setBackgroundColor"
  | "getBackgroundColor"
  | "show"
  | "hide"
  | "destroy";
/**
 * These are the DevTools protocol's own words for windowState; enter sends them unchanged.
 */
type State = "normal" | "minimized" | "maximized" | "fullscreen";

const openWindows = new Set<BrowserWindow>();

export class BrowserWindow extends Surface implements ShownWindow, Pick<Electron, Members> {
  /** What windows are made with; set once when the app starts. */
  static parts: { readonly app: App; readonly chromium: Promise<Chromium> };
  readonly id: number;
  readonly webContents: WebContents;
  /**
   * Changed by setBounds alone. Maximizing or minimizing leaves it as it was, so restoring needs
   * no second copy.
   */
  private bounds: Rectangle;
  private state: State = "normal";
  private visible: boolean;
  private title: string;
  private backgroundColor: string;
  private painted = false;
  /**
   * The attempt to close that is under way, or undefined between attempts.
   */
  private closing: Promise<boolean> | undefined;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    // Comes before anything is registered: if it throws, no half-made window stays in openWindows.
    needsReady("BrowserWindow");
    super("BrowserWindow");
    const { app, chromium } = BrowserWindow.parts;
    const { width = 800, height = 600, x = 0, y = 0 } = options;
    this.bounds = { x, y, width, height };
    this.visible = options.show ?? true;
    this.title = options.title ?? app.name;
    this.backgroundColor = options.backgroundColor ?? "#ffffff";
    // Has to happen before the two "created" events, so that their listeners already find the
    // window with getAllWindows and isDestroyed answers false.
    openWindows.add(this);
    this.webContents = new WebContents(chromium, options);
    this.id = this.webContents.id;
    this.followPage();
    app.emit("web-contents-created", preventable(), this.webContents);
    app.emit("browser-window-created", preventable(), this);
    // Waits a turn, so that the code making the window can first add its "focus" listeners. Should
    // the window be destroyed by then, focus does nothing.
    if (this.visible) setImmediate(() => this.focus());
  }

  static getAllWindows(): BrowserWindow[] {
    return [...openWindows];
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focusedWindow() as BrowserWindow | null;
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return [...openWindows].find((window) => window.webContents === contents) ?? null;
  }

  static fromId(id: number): BrowserWindow | null {
    return [...openWindows].find((window) => window.id === id) ?? null;
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url);
  }

  isDestroyed(): boolean {
    return !openWindows.has(this);
  }

  isVisible(): boolean {
    return this.visible;
  }

  isFocused(): boolean {
    return focusedWindow() === this;
  }

  isMinimized(): boolean {
    return this.state === "minimized";
  }

  isMaximized(): boolean {
    return this.state === "maximized";
  }

  isFullScreen(): boolean {
    return this.state === "fullscreen";
  }

  getBounds(): Rectangle {
    return { ...this.bounds };
  }

  getNormalBounds(): Rectangle {
    return { ...this.bounds };
  }

  setBounds(bounds: Partial<Rectangle>): void {
    // Sides that aren't given keep their value: { x: 10 } on 0, 0, 800 × 600 gives 10, 0, 800 ×
    // 600 and emits only "move". The events go by which sides were given, not by whether they
    // differ.
    this.bounds = { ...this.bounds, ...bounds };
    const { x: left, y: top, width, height } = this.bounds;
    this.arrange({ left, top, width, height });
    if (bounds.x !== undefined || bounds.y !== undefined) this.emit("move");
    if (bounds.width !== undefined || bounds.height !== undefined) this.emit("resize");
  }

  minimize(): void {
    this.enter("minimized", "minimize");
  }

  maximize(): void {
    this.enter("maximized", "maximize");
  }

  restore(): void {
    this.enter("normal", "restore");
  }

  setFullScreen(on: boolean): void {
    this.enter(on ? "fullscreen" : "normal", on ? "enter-full-screen" : "leave-full-screen");
  }

  getTitle(): string {
    return this.title;
  }

  setTitle(title: string): void {
    this.title = title;
  }

  getBackgroundColor(): string {
    return this.backgroundColor;
  }

  setBackgroundColor(color: string): void {
    this.backgroundColor = color;
  }

  show(): void {
    this.showInactive();
    this.focus();
  }

  showInactive(): void {
    if (this.visible) return;
    this.visible = true;
    this.emit("show");
  }

  /**
   * The flag changes before the event, so listeners already see isVisible as false, and "blur"
   * follows "hide".
   */
  hide(): void {
    if (!this.visible) return;
    this.visible = false;
    this.emit("hide");
    this.blur();
  }

  /**
   * The window that had the focus is blurred first, so its listeners run while no window has it.
   * The new one is recorded before the browser is told; if the page then reports its focus, the
   * call back into here returns at the first check.
   */
  focus(): void {
    const before = BrowserWindow.getFocusedWindow();
    if (before === this || this.isDestroyed()) return;
    before?.blur();
    setFocusedWindow(this);
    this.webContents.tell(({ session }) => session.send("Page.bringToFront"));
    this.emit("focus");
    BrowserWindow.parts.app.emit("browser-window-focus", preventable(), this);
  }

  blur(): void {
    if (!this.isFocused()) return;
    setFocusedWindow(null);
    this.emit("blur");
    BrowserWindow.parts.app.emit("browser-window-blur", preventable(), this);
  }

  close(): void {
    void this.tryToClose(true);
  }

  /** Resolves to false when the app or the page keeps the window open. */
  tryToClose(askPage: boolean): Promise<boolean> {
    // A call made while another waits for the page gets the same promise, and its own askPage has
    // no effect. Clearing the field afterwards lets a refused close be tried again.
    this.closing ??= this.closeInOrder(askPage).finally(() => (this.closing = undefined));
    return this.closing;
  }

  /**
   * Asks neither the app nor the page. The browser must be told before forget ends the
   * WebContents; when the target's end is reported later, forget finds nothing left to do.
   */
  destroy(): void {
    if (this.isDestroyed()) return;
    this.webContents.tell(({ chromium, targetId }) =>
      chromium.devtools.send("Target.closeTarget", { targetId }),
    );
    this.forget();
  }

  runCommand(command: string): void {
    this.webContents.runCommand(command);
  }

  /**
   * The app's listeners are asked first, then the page, and either can refuse. A listener that
   * prevents the event spares the page the question.
   */
  private async closeInOrder(askPage: boolean): Promise<boolean> {
    if (this.isDestroyed()) return true;
    const event = preventable();
    this.emit("close", event);
    if (event.defaultPrevented) return false;
    if (askPage && (await this.webContents.refusesToUnload())) return false;
    this.destroy();
    return true;
  }

  private followPage(): void {
    const contents = this.webContents;
    contents.on("stand-in:close", (askPage: boolean) => void this.tryToClose(askPage));
    contents.on("stand-in:gone", () => this.forget());
    contents.on("stand-in:focus", () => this.focus());
    contents.on("stand-in:blur", () => this.blur());
    contents.on("stand-in:resize", () => this.emit("resize"));
    contents.on("stand-in:painted", () => {
      // Only a window that waits to be shown is told.
      if (!this.painted && !this.visible) this.emit("ready-to-show");
      // Set for visible windows too, so "ready-to-show" comes at most once and not for a window
      // that is hidden after its first paint.
      this.painted = true;
    });
    contents.on("page-title-updated", (event: { readonly defaultPrevented: boolean }, title: string) => {
      // The window passes on the same event object, so a listener that prevents it here keeps the
      // old title.
      this.emit("page-title-updated", event, title, true);
      if (!event.defaultPrevented) this.title = title;
    });
  }

  /**
   * Entering the state that already holds sends nothing and emits nothing.
   */
  private enter(state: State, event: string): void {
    if (this.state === state) return;
    this.state = state;
    this.arrange({ windowState: state });
    this.emit(event);
  }

  private arrange(bounds: object): void {
    this.webContents.tell(({ chromium, windowId }) =>
      chromium.devtools.send("Browser.setWindowBounds", { windowId, bounds }),
    );
  }

  private forget(): void {
    // Both destroy and the page's end lead here; delete returns false the second time, so "closed"
    // is emitted once. Leaving the set first means that listeners of "blur" and "closed" see the
    // window as destroyed.
    if (!openWindows.delete(this)) return;
    this.blur();
    this.webContents.end();
    this.emit("closed");
    const { app } = BrowserWindow.parts;
    if (openWindows.size || app.quitting) return;
    // emit returns false when nobody listens. An app with a listener for "window-all-closed"
    // decides for itself whether to go on; without one it quits.
    if (!app.emit("window-all-closed")) app.quit();
  }
}
