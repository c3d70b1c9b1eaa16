/*
 * Measures how much the engine process grows while the app copies a 200 MiB video to the
 * clipboard, and checks that a second copy succeeds while the first is still waiting for an
 * answer. The cloud runs in this same process, so its faults can hold the first copy's read open
 * and then be lifted. A sampler reads the engine's resident memory alongside the copying until it
 * is told to stop. At the end the clipboard's address is followed to a file on disk, which has to
 * equal the uploaded bytes.
 */
import { execFile } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import { expect } from "@playwright/test";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { testTimeoutMs } from "~/tests/patience.ts";
import { launch, test } from "./launch.ts";
import { openStudio } from "./studio.ts";

/**
 * 200 * 1,048,576 is 209,715,200 bytes. The engine may grow by less than half of that, so holding
 * the whole film at once would fail.
 */
const size = 200 * 1024 ** 2;

test("a big file is copied without filling the engine's memory, and a newer copy takes over", async () => {
  const { app, page, data, cloud } = await launch({ signedInAs: "maya@tidewater.example" });
  const { repositories, people } = cloud.cloud.state;
  await openStudio(page);
  // The service, which runs in this process, answers nobody meanwhile; at the start the app would ask for a sign-in.
  const film = Buffer.alloc(size, "moving pictures");
  putFile(
    cloud.cloud,
    repositories.find(({ kind }) => kind === "library")!,
    "Film.mov",
    film,
    {
      personId: people[0]!.id,
    },
  );
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  const item = (name: string) => page.getByRole("button", { name: `Select ${name}`, exact: true });
  await item("Shared").dblclick();
  const copy = async () => {
    await item("Film.mov").click({ button: "right" });
    await page.getByRole("menuitem", { name: "Copy video" }).click();
  };

  const processes = await app.evaluate((electron) => electron.app.getAppMetrics());
  const engine = processes.find(({ name }) => name === "Zumo Engine")!.pid;
  const before = await memoryOf(engine);
  const copied = new AbortController();
  // Not awaited here, so that it samples during the steps below; it resolves only after the abort.
  const most = mostMemoryOf(engine, copied.signal);
  const asked = () => cloud.callsOf("FileService/OpenRead");
  // Reads may have been opened before the copy, so the poll waits for one more than this count
  // rather than for the first.
  const others = asked();
  // The fault has to stay until the first copy's read has arrived. Lifted sooner, that read could
  // be answered and nothing would be left to take over from.
  cloud.setFaults({ "FileService/OpenRead": { silent: true } });
  await copy();
  await expect.poll(asked).toBeGreaterThan(others);
  cloud.setFaults({});
  await copy();
  await expect(page.getByText("Video copied").first()).toBeVisible({ timeout: testTimeoutMs });
  copied.abort();
  expect((await most) - before).toBeLessThan(size / 2);

  const address = await app.evaluate(async ({ clipboard }) => {
    const [content] = await clipboard.read();
    return ((await content!.getType(content!.types[0]!)) as Blob).text();
  });
  const copies = join(data, "Copied");
  const file = fileURLToPath(address);
  // With a single folder the join returns its name. A leftover folder from the first copy would
  // give "a,b" and a path that doesn't match.
  expect(file).toBe(join(copies, readdirSync(copies).join(), "Film.mov"));
  expect(readFileSync(file).equals(film)).toBe(true);
});

async function mostMemoryOf(pid: number, until: AbortSignal): Promise<number> {
  let most = 0;
  while (!until.aborted) {
    most = Math.max(most, await memoryOf(pid));
    // A peak that comes and goes between two samples, 100 ms apart, isn't seen.
    await wait(100);
  }
  return most;
}

/** None once the process has ended, as it does with a test that fails. */
async function memoryOf(pid: number): Promise<number> {
  // The "=" after rss drops the column header, so the output is just a number, in KiB.
  const { stdout } = await promisify(execFile)("ps", ["-o", "rss=", "-p", String(pid)]).catch(() => ({
    stdout: "0",
  }));
  return Number(stdout) * 1024;
}
