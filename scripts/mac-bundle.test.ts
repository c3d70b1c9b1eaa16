import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { addNativeParts, checkFuses, nativeParts, setFuses } from "./mac-bundle.ts";

let folder: string;
let bundle: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "bundle-"));
  bundle = join(folder, "Zumo.app");
});
afterEach(() => rm(folder, { recursive: true }));

/** The place in the framework's program where its fuses lie, each a digit, or "r" for one that was taken out. */
async function framework(wire: string): Promise<string> {
  const file = join(bundle, "Contents/Frameworks/Electron Framework.framework/Electron Framework");
  await mkdir(dirname(file), { recursive: true });
  await writeFile(
    file,
    `code dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\u0001${String.fromCharCode(wire.length)}${wire} code`,
  );
  return file;
}

test("no other program runs as the app", async () => {
  const file = await framework("101100010");
  await expect(checkFuses(bundle)).rejects.toThrow("RunAsNode");
  await setFuses(bundle);
  await checkFuses(bundle);
  expect(await readFile(file, "latin1")).toContain("000011000");
});

test("a framework that lacks a fuse isn't taken for safe", async () => {
  await framework("1011r0010");
  await expect(setFuses(bundle)).rejects.toThrow("EnableEmbeddedAsarIntegrityValidation");
});

test("a native part that is missing stops the packaging", async () => {
  const [first, ...others] = nativeParts("com.zumo.desktop").map((part) => join(folder, "native", part));
  for (const part of others) {
    await mkdir(dirname(part), { recursive: true });
    await writeFile(part, "");
  }
  const add = () => addNativeParts(join(folder, "native"), bundle, "com.zumo.desktop");
  await expect(add()).rejects.toThrow("MacOS/zmd is missing");
  await mkdir(dirname(first!), { recursive: true });
  await writeFile(first!, "");
  await add();
  expect(existsSync(join(bundle, "Contents/Library/LaunchAgents/com.zumo.desktop.zmd.plist"))).toBe(true);
});
