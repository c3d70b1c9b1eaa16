import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect, test } from "@playwright/test";
import { environmentFor, executablePath, launch, type Launched } from "./launch.ts";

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

  test("a killed engine comes back, and the page is connected to it again", async () => {
    const { app, page, log } = zumo;
    const spawned = async () => (await log()).filter(({ event }) => event === "engine:spawn");
    await expect.poll(async () => (await spawned()).length).toBe(1);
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
    const pid = (await spawned())[0]!["pid"] as number;
    process.kill(pid, "SIGKILL");
    expect(await messages).toEqual(["zumo:engine-restarted", "zumo:engine"]);
    expect(await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows().length)).toBe(1);
  });

  test("links leave for the browser, or become routes of the app", async () => {
    const { app, page } = zumo;
    const opened = () => app.evaluate(({ shell }) => (shell as unknown as { opened: string[] }).opened);
    await page.evaluate(() => {
      location.href = "https://elsewhere.invalid/a";
    });
    await expect.poll(opened).toEqual(["https://elsewhere.invalid/a"]);
    await page.evaluate(() => void open("file:///etc/passwd"));
    await page.evaluate(() => {
      location.href = "/files?path=a";
    });
    await expect.poll(() => new URL(page.url()).pathname + new URL(page.url()).search).toBe("/files?path=a");
    expect(await opened()).toHaveLength(1);
    expect(await page.evaluate(() => typeof window.zumoDesktop?.connectEngine)).toBe("function");
  });

  test("a page with unsaved changes asks the person whether to leave", async () => {
    const { app, page, log } = zumo;
    await page.evaluate(() => addEventListener("beforeunload", (event) => event.preventDefault()));
    const closeAnswering = (button: number) =>
      app.evaluate(({ BrowserWindow, dialog }, answer) => {
        const { answers, shown } = dialog as unknown as { answers: number[]; shown: { message: string }[] };
        answers.push(answer);
        BrowserWindow.getAllWindows()[0]!.close();
        return new Promise<unknown>((resolve) =>
          setTimeout(() => resolve([shown.at(-1)?.message, BrowserWindow.getAllWindows().length]), 500),
        );
      }, button);
    expect(await closeAnswering(1)).toEqual(["Leave without saving?", 1]);
    expect(await closeAnswering(0)).toEqual(["Leave without saving?", 0]);
    // On a Mac the app goes on without a window, and its Dock icon opens a new one.
    const window = app.waitForEvent("window");
    await app.evaluate((electron) => electron.app.emit("activate"));
    await (await window).waitForURL(/login/);
    expect((await log()).filter(({ event }) => event.startsWith("main:"))).toEqual([]);
  });
});

test("a second start hands over to the first, and a link waits for the page to be ready", async () => {
  const first = await launch();
  const { app, page, data, log } = first;
  await app.evaluate((electron) => {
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

  const links = await page.evaluate(async () => {
    const heard: unknown[] = [];
    addEventListener("message", ({ data: message }) => {
      if ((message as { type: string }).type === "zumo:open") heard.push(message);
    });
    window.zumoDesktop?.answerMenu(() => {});
    window.zumoDesktop?.answerMenu(() => {});
    await new Promise((resolve) => setTimeout(resolve, 500));
    return heard;
  });
  expect(links).toEqual([{ type: "zumo:open", link: "ZUMO://new", outside: true }]);
  expect((await log()).filter(({ event }) => event === "start")).toHaveLength(1);
  await first.close();
});

test("a setting that can't be used stops the start with one sentence", async () => {
  const folder = await mkdtemp(join(tmpdir(), "zumo-e2e-"));
  const started = spawn(executablePath, [".", `--user-data-dir=${folder}`], {
    env: environmentFor(folder, { ZUMO_RENDERER_URL: "https://example.com" }),
    stdio: ["ignore", "ignore", "pipe"],
  });
  const [said, [status]] = await Promise.all([text(started.stderr), once(started, "exit")]);
  expect(status).toBe(1);
  expect(said).toContain(
    "Zumo can’t start: ZUMO_RENDERER_URL must be an http address on this Mac, not https://example.com",
  );
});
