import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("a session found in the clear is sealed, and its token lies nowhere else", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  await expect.poll(() => filesWith(zumo.token, zumo.data)).toEqual([]);
  await zumo.restart();
  await expect(zumo.page).not.toHaveURL(/login/);
  await expect(zumo.page.getByText("maya@tidewater.example")).toBeVisible();
  const memory = await memoryOf(zumo.page);
  expect(memory.includes("maya@tidewater.example")).toBe(true);
  expect(memory.includes(zumo.token)).toBe(false);
  expect(await filesWith(zumo.token, zumo.data)).toEqual([]);
});

/** Every text that the page's scripts hold, and what the page keeps beyond them. */
async function memoryOf(page: Page): Promise<string> {
  const kept = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage, document.cookie]));
  const devtools = await page.context().newCDPSession(page);
  const pieces = [kept];
  devtools.on("HeapProfiler.addHeapSnapshotChunk", ({ chunk }) => pieces.push(chunk));
  await devtools.send("HeapProfiler.takeHeapSnapshot");
  return pieces.join("");
}

async function filesWith(text: string, folder: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  const found = await Promise.all(
    // The browser may remove a file of its own meanwhile.
    paths.map((path) =>
      readFile(path).then(
        (bytes) => bytes.includes(text),
        () => false,
      ),
    ),
  );
  return paths.filter((_, index) => found[index]);
}
