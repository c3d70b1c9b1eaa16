import { execFile } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import { Code } from "@connectrpc/connect";
import { expect } from "@playwright/test";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { launch, test } from "./launch.ts";

const size = 200 * 1024 ** 2;

test("a big file is copied without filling the engine's memory, and a newer copy takes over", async () => {
  test.setTimeout(120_000);
  const { app, page, data, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  await expect(page.getByRole("heading", { name: "Choose an organization" })).toBeVisible();
  const { repositories, people } = cloud.cloud.state;
  const repository = repositories.find(({ kind }) => kind === "library")!;
  const film = Buffer.alloc(size, "moving pictures");
  putFile(cloud.cloud, repository, "Film.mov", film, { personId: people[0]!.id });
  const processes = await app.evaluate((electron) => electron.app.getAppMetrics());
  const engine = processes.find(({ name }) => name === "Zumo Engine")!.pid;
  const copy = () =>
    page.evaluate(copyFile, {
      repository: { workspaceId: repository.workspaceId, repoId: repository.id },
      selector: { at: { case: "branchId", value: repository.branchId } },
      path: "/Film.mov",
    });

  const before = await memoryOf(engine);
  const copied = new AbortController();
  const most = mostMemoryOf(engine, copied.signal);
  cloud.setFaults({ "FileService/OpenRead": { delayMs: 60_000 } });
  const older = copy();
  await expect.poll(() => cloud.callsOf("FileService/OpenRead")).toBe(1);
  cloud.setFaults({});
  expect([await copy(), await older]).toEqual(["result", `error ${Code.Canceled}`]);
  copied.abort();
  expect((await most) - before).toBeLessThan(size / 2);

  const address = await app.evaluate(async ({ clipboard }) => {
    const [item] = await clipboard.read();
    return ((await item!.getType(item!.types[0]!)) as Blob).text();
  });
  const file = fileURLToPath(address);
  const copies = join(data, "Copied");
  expect(file).toBe(join(copies, readdirSync(copies).join(), "Film.mov"));
  expect(readFileSync(file).equals(film)).toBe(true);
});

async function mostMemoryOf(pid: number, until: AbortSignal): Promise<number> {
  let most = 0;
  while (!until.aborted) {
    most = Math.max(most, await memoryOf(pid));
    await wait(100);
  }
  return most;
}

async function memoryOf(pid: number): Promise<number> {
  const { stdout } = await promisify(execFile)("ps", ["-o", "rss=", "-p", String(pid)]);
  return Number(stdout) * 1024;
}

/** Runs in the page: asks the engine over a port of its own, and gives the type of its answer. */
async function copyFile(input: object): Promise<string> {
  const close = Object.getOwnPropertyDescriptor(MessagePort.prototype, "close")!;
  // The page has its port already, and closes every other.
  Object.defineProperty(MessagePort.prototype, "close", { ...close, value() {} });
  const port = await new Promise<MessagePort>((resolve) => {
    addEventListener("message", ({ data, ports }) => {
      if ((data as { readonly type?: string }).type === "zumo:engine") resolve(ports[0]!);
    });
    window.zumoDesktop!.connectEngine();
  });
  Object.defineProperty(MessagePort.prototype, "close", close);
  const answer = new Promise<string>((resolve) => {
    port.addEventListener("message", ({ data }) => {
      const { type, error } = data as { readonly type: string; readonly error?: { readonly code: number } };
      resolve(error ? `${type} ${error.code}` : type);
    });
  });
  port.start();
  port.postMessage({ type: "hello", version: 1 });
  port.postMessage({ type: "call", id: 1, procedure: "/zumo.desktop.v1.ClipboardService/CopyFile", input });
  return answer.finally(() => port.close());
}
