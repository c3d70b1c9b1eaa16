import { spawn } from "node:child_process";
import { once } from "node:events";
import { createReadStream } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect } from "@playwright/test";
import { patienceMs } from "~/tests/patience.ts";
import { environmentFor, executablePath, launch, test, type Launched, wholeBrowser } from "./launch.ts";

let zumo: Launched;

test.describe("the app", () => {
  test.describe.configure({ mode: "serial" });
  test.beforeAll(async () => {
    zumo = await launch();
  });
  test.afterAll(async () => {
    await zumo.close();
  });

  test("serves its pages from their folder alone, and runs no script that was not built in", async () => {
    const { page } = zumo;
    const load = (path: string) =>
      page.evaluate(async (address) => {
        const answer = await fetch(address).catch(() => undefined);
        return answer?.ok ? answer.text() : undefined;
      }, path);
    expect(await load("/_shell.html")).toContain("zumo.theme");
    for (const path of [
      "/..%2fshell-scripts.json",
      "/%2e%2e/%2e%2e/package.json",
      "/_shell.html%00",
      "/%2fetc%2fpasswd",
    ])
      expect(await load(path), path).toBeUndefined();

    const ran = await page.evaluate(() => {
      const script = document.createElement("script");
      script.textContent = "document.body.dataset.injected = 'yes'";
      document.body.append(script);
      return [document.body.dataset["injected"], document.documentElement.dataset["theme"]];
    });
    expect(ran).toEqual([undefined, "system"]);
  });

  test("a killed engine comes back, and the next press works again", async () => {
    const { app, page, log } = zumo;
    const messages = page.evaluate(
      () =>
        new Promise((resolve) => {
          const types: string[] = [];
          addEventListener("message", ({ data }) => {
            types.push((data as { type: string }).type);
            if (types.at(-1) === "zumo:engine-restarted") window.zumoDesktop?.connectEngine();
            if (types.at(-1) === "zumo:engine") resolve(types);
          });
        }),
    );
    await zumo.killEngine();
    // A page that was asking at that moment gets its port at once, others are told first.
    expect(((await messages) as string[]).at(-1)).toBe("zumo:engine");
    await expect.poll(() => log().filter(({ event }) => event === "engine:spawn").length).toBe(2);
    expect(await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows().length)).toBe(1);
    await page.getByLabel("Email address").fill("maya@tidewater.example");
    await page.getByRole("button", { name: "Continue with email" }).click();
    await expect(page.getByLabel("Sign-in code")).toBeVisible();
  });

  test("links leave for the browser, or become routes of the app", async () => {
    const { page, opened } = zumo;
    await page.evaluate(() => {
      location.href = "https://elsewhere.invalid/a";
    });
    await expect.poll(opened).toEqual(["https://elsewhere.invalid/a"]);
    await page.evaluate(() => void window.open("file:///etc/passwd"));
    await page.evaluate(() => {
      location.href = "/nowhere";
    });
    /** Empty until the page itself has loaded there. */
    const route = () =>
      page
        .evaluate(() => {
          const isLoaded = window.zumoDesktop && document.readyState === "complete";
          return isLoaded ? location.pathname : "";
        })
        .catch(() => "");
    await expect.poll(route).toBe("/nowhere");
    // No file stands behind a route, so a reload fails first and then finds the page again.
    await zumo.reload();
    await expect.poll(route).toBe("/nowhere");
    // From the root only the fragment changes, and no new page is loaded.
    // The router mustn't hear of the root, or it would lead on to the sign-in page.
    await page.evaluate(() => {
      History.prototype.replaceState.call(history, null, "", "/");
      location.href = "/elsewhere";
    });
    await expect.poll(route).toBe("/elsewhere");
    // Two slashes would name another host.
    await page.evaluate(() => {
      location.href = `${location.origin}//twice`;
    });
    await expect.poll(route).toBe("/twice");
    await expect.poll(opened).toHaveLength(1);
  });

  test("a page with unsaved changes asks the person whether to leave", async () => {
    const { app, page, asked, answerNext, log } = zumo;
    const closeWindow = () => app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.close());
    // Browsers ask only for pages that the person has used.
    await page.mouse.click(1, 1);
    await page.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
    await answerNext(1);
    await app.evaluate((electron) => electron.app.quit());
    await expect.poll(asked).toEqual(["Leave without saving?"]);
    expect(page.isClosed()).toBe(false);
    // The app goes on, so its engine is looked after again.
    const engines = () => log().filter(({ event }) => event === "engine:spawn").length;
    const before = engines();
    await zumo.killEngine();
    await expect.poll(engines).toBe(before + 1);
    const closed = page.waitForEvent("close");
    await answerNext(0);
    await closeWindow();
    await closed;
    // On a Mac the app goes on without a window, and its Dock icon opens a new one.
    const window = app.waitForEvent("window", { timeout: patienceMs });
    await app.evaluate((electron) => electron.app.emit("activate"));
    await (await window).waitForURL(/login/);
    expect(log().filter(({ event }) => event.startsWith("main:"))).toEqual([]);
  });
});

test("a second start hands over to the first, and a link waits for the page to be ready", async () => {
  const { app, page, data, log } = await launch();
  await page.getByLabel("Email address").waitFor();
  const opened: string[] = [];
  page.on("framenavigated", (frame) => {
    const url = new URL(frame.url());
    if (url.pathname === "/open") opened.push(url.searchParams.get("link") ?? "");
  });
  await app.evaluate(async (electron) => {
    const { webContents } = electron.BrowserWindow.getAllWindows()[0]!;
    const leaves = new Promise<void>((resolve) =>
      webContents.on("did-start-navigation", ({ isSameDocument }) => {
        if (!isSameDocument) resolve();
      }),
    );
    webContents.reload();
    await leaves;
    for (const link of ["zumo://old", "https://not.ours", "ZUMO://new"])
      electron.app.emit("open-url", { preventDefault() {} }, link);
    electron.BrowserWindow.getAllWindows()[0]!.minimize();
  });
  const second = spawn(executablePath, [".", `--user-data-dir=${data}`], {
    env: environmentFor(data, {}),
    stdio: "ignore",
  });
  expect(await once(second, "exit")).toEqual([0, null]);
  await expect
    .poll(() => app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.isMinimized()))
    .toBe(false);

  // Only the latest link waited for the page, which goes on to the sign-in.
  await expect.poll(() => opened).toEqual(["ZUMO://new"]);
  expect(log().filter(({ event }) => event === "start")).toHaveLength(1);
});

test("a setting that can't be used stops the start with one sentence", async () => {
  const folder = await mkdtemp(join(tmpdir(), "zumo-"));
  const started = spawn(executablePath, [".", `--user-data-dir=${folder}`], {
    env: environmentFor(folder, { ZUMO_RENDERER_URL: "https://example.com" }),
    stdio: ["ignore", "ignore", "pipe"],
  });
  const [said, [status]] = await Promise.all([text(started.stderr), once(started, "exit")]);
  expect(status).toBe(1);
  expect(said).toContain(
    "Zumo can’t start: ZUMO_RENDERER_URL must be an http address on this Mac, not https://example.com",
  );
  await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
});

test("a page that crashed comes back with the next thing the person asks of it", async () => {
  const { app, page, log } = await launch();
  const devtools = await page.context().newCDPSession(page);
  void devtools.send("Page.crash").catch(() => {});
  await expect.poll(() => log().some(({ event }) => event === "renderer:gone")).toBe(true);
  await app.evaluate((electron) => electron.app.emit("second-instance"));
  await expect
    .poll(() =>
      app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]!.webContents.isCrashed()),
    )
    .toBe(false);
});

test("pages may come from a development server on this machine", async () => {
  const pages = join(import.meta.dirname, "../dist/pages");
  const server = createServer((request, response) => {
    const file = join(pages, new URL(request.url!, "http://pages").pathname);
    const isFile = file.startsWith(`${pages}/assets/`);
    response.setHeader(
      "content-type",
      file.endsWith(".js") ? "text/javascript" : isFile ? "text/css" : "text/html",
    );
    createReadStream(isFile ? file : join(pages, "_shell.html")).pipe(response);
  });
  await new Promise<void>((resolve) => void server.listen(0, "127.0.0.1", resolve));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const { page, log } = await launch({ environment: { ...wholeBrowser, ZUMO_RENDERER_URL: origin } });
  await expect.poll(() => log("engine").some(({ event }) => event === "page:connected")).toBe(true);
  expect(page.url()).toBe(`${origin}/login`);
  // They may do there what the app's own pages may.
  expect(await page.evaluate(() => Notification.permission)).toBe("granted");
  server.close();
});
