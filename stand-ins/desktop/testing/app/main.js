// A small app that uses what Zumo uses of the framework, for the stand-in's own tests.
import { join } from "node:path";
import {
  app,
  BrowserWindow,
  ipcMain,
  Menu,
  MessageChannelMain,
  protocol,
  session,
  shell,
  utilityProcess,
} from "electron";

const here = import.meta.dirname;
const seen = (globalThis.seen = []);
const policy = "default-src 'self'; connect-src 'self'; frame-src app://frame";

// The framework takes this only before the app is ready, so it can't wait for whenReady below.
protocol.registerSchemesAsPrivileged([{ scheme: "app", privileges: { standard: true, secure: true } }]);
// A second start ends here, and the first instance hears of it through second-instance.
if (!app.requestSingleInstanceLock()) process.exit(0);
app.on("second-instance", (_, argv) => seen.push(["second-instance", argv.includes("--again")]));

let engine;
/**
 * Runs the engine and starts a new one whenever it exits, unless app.quitting is set. The variable
 * changes with it, so later connections go to the new process.
 */
function startEngine() {
  engine = utilityProcess.fork(join(here, "engine.cjs"), [], { serviceName: "Sample Engine" });
  engine.on("exit", (code) => {
    seen.push(["engine", code]);
    if (!app.quitting) startEngine();
  });
}

// Joins a page to the engine directly: each gets one end of a new channel, and what they send
// through it doesn't pass this handler.
ipcMain.on("connect", ({ senderFrame }) => {
  const { port1, port2 } = new MessageChannelMain();
  engine.postMessage({ type: "connect" }, [port1]);
  senderFrame.postMessage("port", null, [port2]);
});

app.on("web-contents-created", (_, contents) => {
  contents.on("will-navigate", (event, url) => {
    seen.push(["will-navigate", url]);
    if (!url.startsWith("app://zumo/#")) event.preventDefault();
  });
  contents.on("did-fail-load", (_event, code, _text, url) => {
    seen.push(["did-fail-load", code, url]);
    if (code === -6) void contents.loadURL(`app://zumo/#${new URL(url).pathname}`);
  });
  contents.on("render-process-gone", (_event, { reason }) => seen.push(["gone", reason]));
  contents.on("will-prevent-unload", () => seen.push(["will-prevent-unload"]));
  contents.on("context-menu", (_event, { selectionText, isEditable }) => {
    seen.push(["context-menu", selectionText, isEditable]);
    Menu.buildFromTemplate([{ role: "copy" }, { role: "selectAll" }]).popup();
  });
  contents.setWindowOpenHandler(({ url }) => {
    void shell.openExternal(url);
    return { action: "deny" };
  });
});

/**
 * Tells the first window's preload script which menu item was chosen, so a window must be open.
 */
function run(id) {
  BrowserWindow.getAllWindows()[0].webContents.mainFrame.postMessage("menu", { id });
}

void app.whenReady().then(() => {
  // Grants media access for sound alone; a request that names video too is refused, as is any
  // other permission.
  session.defaultSession.setPermissionRequestHandler((_contents, permission, answer, details) =>
    answer(permission === "media" && details.mediaTypes.every((type) => type === "audio")),
  );
  const source = {
    type: "directory",
    root: join(here, "pages"),
    headers: { "Content-Security-Policy": policy },
  };
  protocol.registerSource("app", { routes: [{ match: { host: "zumo" }, source }] });
  // Comes before the window, whose page may ask for a connection that needs an engine.
  startEngine();
  Menu.setApplicationMenu(
    Menu.buildFromTemplate([
      { label: "Sample", submenu: [{ id: "about", click: () => run("about") }] },
      { role: "editMenu" },
    ]),
  );
  const window = new BrowserWindow({
    width: 900,
    height: 700,
    webPreferences: { preload: join(here, "preload.cjs"), additionalArguments: ["--origin=app://zumo"] },
  });
  void window.loadURL("app://zumo/#/start");
});
