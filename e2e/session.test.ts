import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("a session found in the clear is sealed, and its token lies nowhere else", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  await expect.poll(() => filesWith(zumo.token, zumo.data)).toEqual([]);
  await zumo.restart();
  await expect(zumo.page).not.toHaveURL(/login/);
  const kept = () => JSON.stringify([localStorage, sessionStorage, document.cookie]);
  expect(await zumo.page.evaluate(kept)).not.toContain(zumo.token);
  expect(await filesWith(zumo.token, zumo.data)).toEqual([]);
});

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
