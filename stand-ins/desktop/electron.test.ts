/*
 * Runs a sample app on the executable beside this file through Playwright's Electron launcher and
 * checks it from both sides, in the main process and in its page. Most tests share one app and one
 * page, started once in `beforeAll`, so what one leaves behind (a selection, an address, records
 * in `seen`) is there for the next. What the app notes in `seen` is polled wherever it may arrive
 * late. Tests that crash or repackage the app launch their own, with data inside the shared
 * temporary folder, so removing that folder at the end clears everything.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync } from "node:fs";
import { cp, mkdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { _electron, type ElectronApplication, type Page } from "@playwright/test";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";

declare global {
  // Read in the main process; the other three are read in the page.
  var seen: unknown[][];
  var chosen: string[];
  var bridge: { readonly platform: string };
  function echo(value: unknown): Promise<unknown>;
}

const executablePath = join(import.meta.dirname, "electron");
const folder = mkdtempSync(join(tmpdir(), "stand-in-"));
const argumentsFor = (data: string) => [join(import.meta.dirname, "testing/app"), `--user-data-dir=${data}`];
/**
 * The page must report "darwin" whatever machine runs the tests.
 */
const env = { ...process.env, STAND_IN_PLATFORM: "darwin" } as Record<string, string>;
let app: ElectronApplication;
let page: Page;

/** Other programs may keep this machine busy. */
const eventually = (read: () => unknown) => expect.poll(read);

/**
 * The default is looked up at each call, so it finds the `app` that `beforeAll` assigns later.
 */
const seen = (by = app) => by.evaluate(() => globalThis.seen);

async function start(data: string) {
  const started = await _electron.launch({
    executablePath,
    args: argumentsFor(data),
    env,
    colorScheme: null,
  });
  const window = await started.firstWindow();
  // A window can exist before its scripts have run, and the tests call `echo` without checking for
  // it.
  await window.waitForFunction(() => "echo" in globalThis);
  return { app: started, page: window };
}

beforeAll(async () => {
  ({ app, page } = await start(folder));
});
afterAll(async () => {
  // `app` is still undefined if the launch failed, and the folder has to go even then.
  await app?.close();
  // The browser may still be writing as it ends.
  await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
});

test("a page reaches the engine through its own port, and again after the engine was killed", async () => {
  expect(await page.evaluate(() => globalThis.bridge.platform)).toBe("darwin");
  // 2n ** 60n lies beyond the integers a number holds exactly, and JSON has no form for a bigint.
  // The check passes only if the value makes the whole round trip with its type intact.
  const sent = () =>
    page.evaluate(async () => String(((await echo({ size: 2n ** 60n })) as { size: bigint }).size));
  expect(await sent()).toBe(String(2n ** 60n));
  const engine = (await app.evaluate(({ app: it }) => it.getAppMetrics())).find(
    ({ name }) => name === "Sample Engine",
  );
  // Killed from out here by its process id, so the app hasn't asked for this end.
  process.kill(engine!.pid, "SIGKILL");
  // Waits until the page has noticed the loss; an `echo` sent sooner could go into the dead port.
  await page.waitForFunction(() => !("port" in globalThis) || !globalThis["port" as never]);
  expect(await sent()).toBe(String(2n ** 60n));
  expect(await seen()).toContainEqual(["engine", 9]);
});

test("the app decides where its page goes", async () => {
  await page.click("#outside", { noWaitAfter: true });
  await page.click("#mail", { noWaitAfter: true });
  await page.click("#route", { noWaitAfter: true });
  await eventually(seen).toEqual(
    expect.arrayContaining([
      ["will-navigate", "https://example.invalid/"],
      ["will-navigate", "mailto:a@example.invalid"],
      ["will-navigate", "app://zumo/files/a"],
    ]),
  );
  // Still the old address after three clicks: each navigation was announced to the app, and none
  // took place.
  expect(new URL(page.url()).hash).toBe("#/start");
  // Changes the address without loading anything. The reload then asks for a path nobody serves,
  // which is reported as ERR_FILE_NOT_FOUND, number -6. The reload itself may reject over this,
  // hence the empty catch.
  await page.evaluate(() => history.replaceState(null, "", "/gone"));
  await page.reload().catch(() => {});
  await eventually(() => new URL(page.url()).hash).toBe("#/gone");
  expect(await seen()).toContainEqual(["did-fail-load", -6, "app://zumo/gone"]);
  // The page gets null at once, while the address travels to the app separately, so `opened` has
  // to be polled.
  expect(await page.evaluate(() => window.open("https://example.invalid/new") === null)).toBe(true);
  await eventually(() =>
    app.evaluate(({ shell }) => (shell as unknown as { opened: string[] }).opened),
  ).toEqual(["https://example.invalid/new"]);
});

test("a document that was left before it was heard of doesn't take the place of the next", async () => {
  // Holds the connections of two documents until both are there and the second is on screen.
  await app.evaluate(() => {
    // This function runs in the app's main process, where the imports of this file don't exist.
    const { Server } = process.getBuiltinModule("node:http");
    const { prototype } = process.getBuiltinModule("node:events").EventEmitter;
    const held: (() => void)[] = [];
    // An `emit` of the server's own hides the inherited one, so deleting it later brings back
    // normal behaviour.
    Object.assign(Server.prototype, {
      emit(this: InstanceType<typeof Server>, ...event: Parameters<typeof prototype.emit>) {
        if (event[0] !== "upgrade") return prototype.emit.apply(this, event);
        // `push` returns the new length: 1 for the first document, which is held, and 2 for the
        // second, which goes on to schedule the release of both in their order of arrival.
        if (held.push(() => prototype.emit.apply(this, event)) < 2) return true;
        Reflect.deleteProperty(Server.prototype, "emit");
        setTimeout(() => held.forEach((pass) => pass()), 500);
        return true;
      },
    });
  });
  await page.reload();
  await page.reload();
  // Only the second document is on screen, so an answer shows that the late connection of the
  // first didn't replace its own.
  expect(await page.evaluate(() => echo("heard"))).toBe("heard");
});

test("tests click menus, and a missing piece says its name", async () => {
  await page.waitForFunction(() => "echo" in globalThis);
  await app.evaluate(({ Menu }) => Menu.getApplicationMenu()?.getMenuItemById("about")?.click());
  await eventually(() => page.evaluate(() => globalThis.chosen)).toEqual(["about"]);
  // Not awaited here: the error arises in the main process, and Playwright passes it on as the
  // rejection checked next.
  const missing = app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.setVibrancy(null));
  await expect(missing).rejects.toThrow("the stand-in lacks BrowserWindow.setVibrancy");
  await expect(app.evaluate(({ desktopCapturer }) => desktopCapturer)).rejects.toThrow(
    "lacks desktopCapturer",
  );
});

test("a context menu knows what lies under the pointer, and its standard items work", async () => {
  const position = { x: 5, y: 5 };
  // A double click selects the word, which gives the context menu its "Ready" to report.
  await page.dblclick("p", { position });
  await page.click("p", { button: "right", position });
  await eventually(seen).toContainEqual(["context-menu", "Ready", false]);
  await app.evaluate(({ BrowserWindow, Menu }) => {
    const { opened } = Menu as unknown as { readonly opened: Electron.Menu };
    const item = opened.items.find(({ role }) => role?.toLowerCase() === "selectall");
    item?.click({}, BrowserWindow.getAllWindows()[0]);
  });
  // The double click left five characters selected, so only a longer selection proves that the
  // menu item did something.
  await page.waitForFunction(() => String(getSelection()).length > "Ready".length);
  expect(await page.evaluate(() => String(getSelection()))).toContain("outside");
});

test("a played Mac has a Mac's keys", async () => {
  expect(await page.evaluate(() => [navigator.platform, /Macintosh/.test(navigator.userAgent)])).toEqual([
    "MacIntel",
    true,
  ]);
  // The test before left the whole page selected; without this the check would pass even if the
  // keys did nothing.
  await page.evaluate(() => getSelection()!.removeAllRanges());
  await page.keyboard.press("Meta+A");
  await eventually(() => page.evaluate(() => String(getSelection()))).toContain("outside");
});

test("a second start hands over and ends", async () => {
  // The same data folder makes this start meet the running app. The call blocks until the second
  // process has ended, so its status and error output are complete.
  const second = spawnSync(executablePath, [...argumentsFor(folder), "--again"], { env, encoding: "utf8" });
  expect([second.status, second.stderr]).toEqual([0, ""]);
  await eventually(seen).toContainEqual(["second-instance", true]);
});

test("microphone and camera follow the app's answers", async () => {
  expect([await ask({ audio: true }), await ask({ video: true })]).toEqual(["granted", "NotAllowedError"]);
});

test("a page that guards its changes keeps its window, a crashed one can be loaded again", async () => {
  // Of its own, as no test can look into a page that has crashed.
  const guarded = await start(join(folder, "guarded"));
  // Registered before anything can fail, so this app is closed however the test ends.
  onTestFinished(() => guarded.app.close());
  // Chromium heeds a `beforeunload` listener only once the user has interacted with the page.
  await guarded.page.click("button");
  await guarded.page.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
  await guarded.app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.close());
  await eventually(() => seen(guarded.app)).toContainEqual(["will-prevent-unload"]);
  expect(guarded.page.isClosed()).toBe(false);
  const debuggerSession = await guarded.page.context().newCDPSession(guarded.page);
  // The crashing page may never answer this, so the promise is neither awaited nor left to reject
  // unhandled.
  void debuggerSession.send("Page.crash").catch(() => {});
  await eventually(() => seen(guarded.app)).toContainEqual(["gone", "crashed"]);
  const text = await guarded.app.evaluate(async ({ BrowserWindow }) => {
    const { webContents } = BrowserWindow.getAllWindows()[0]!;
    await webContents.loadURL("app://zumo/");
    return webContents.executeJavaScript(
      "document.querySelector('p').textContent + typeof bridge",
    ) as Promise<string>;
  });
  // The paragraph's "Ready" followed by the type of `bridge`: both the document and its bridge are
  // back.
  expect(text).toBe("Readyobject");
});

test("where the page lets its window be moved, only what is taken out of that area hears a press", async () => {
  await page.evaluate(() => {
    const place = (name: string, region: string, left: number) => {
      const element = document.createElement("button");
      element.textContent = name;
      element.style.cssText = `position:fixed;top:0;left:${left}px;height:40px;app-region:${region}`;
      element.addEventListener("click", () => (document.title += name));
      document.body.append(element);
    };
    document.title = "";
    // The region also carries a width, so the handle spans 0 to 600. The buttons added after it
    // lie on top, at 0 and at 200.
    place("handle", "drag; width:600px", 0);
    place("covered", "initial", 0);
    place("free", "no-drag", 200);
  });
  // The presses meet "covered" at 10, "free" at 210 and the bare handle at 590. Each click that is
  // heard adds its name to the title, so "free" alone means the other two were swallowed.
  for (const x of [10, 210, 590]) await page.mouse.click(x, 20);
  expect(await page.title()).toBe("free");
});

test("an app in a bundle of its own is packaged, and starts again when it asks for that", async () => {
  const bundle = join(folder, "Sample.app/Contents");
  const executable = join(bundle, "MacOS/Sample");
  await mkdir(join(bundle, "MacOS"), { recursive: true });
  // A link rather than a copy; the app must still report the link's path as its own executable.
  await symlink(executablePath, executable);
  await cp(join(import.meta.dirname, "testing/app"), join(bundle, "Resources/app"), { recursive: true });
  const data = join(folder, "bundled");
  // What a power cut may leave of the file that names the folder's owner.
  await mkdir(join(data, "instance"), { recursive: true });
  await writeFile(join(data, "instance/owner"), "");
  const packaged = await _electron.launch({
    executablePath: executable,
    args: [`--user-data-dir=${data}`],
    env,
  });
  const facts = await packaged.evaluate(({ app: it }) => [it.isPackaged, it.getPath("exe"), it.getAppPath()]);
  expect(facts).toEqual([true, executable, join(bundle, "Resources/app")]);

  // A missing file and an empty one both read as 0, which stands for no owner.
  const owner = () => readFile(join(data, "instance/owner"), "utf8").then(Number, () => 0);
  const first = await owner();
  await packaged.evaluate(({ app: it }) => it.relaunch());
  await packaged.close();
  // Neither 0 nor the first process: the app that was started anew has taken the folder.
  await eventually(async () => ![0, first].includes(await owner())).toBe(true);
  const second = await owner();
  // Playwright didn't launch this process and won't close it. The signal lets it quit in order,
  // after which the folder has no owner.
  process.kill(second);
  await eventually(owner).toBe(0);
});

/**
 * Gives a refusal as the error's name, since plain text passes from the page to the test
 * unchanged.
 */
function ask(constraints: MediaStreamConstraints): Promise<string> {
  return page.evaluate(
    (wanted) =>
      navigator.mediaDevices.getUserMedia(wanted).then(
        () => "granted",
        (error: DOMException) => error.name,
      ),
    constraints,
  );
}
