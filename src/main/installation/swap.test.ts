/*
 * Runs swapIn on real bundles in a temporary folder, where build 401 is installed and build 402 is
 * the update. The build number read back from a bundle's program tells which of them stands where
 * after a success or a failure. Tools are played by macTools(root), and renames can be made to
 * fail by their number. One test also follows the parked bundle until clearStaging removes it.
 */
import { renameSync } from "node:fs";
import { mkdir, mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { makeBundle } from "~/stand-ins/mac/bundle.ts";
import { changeMac } from "~/stand-ins/mac/state.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { clearStaging } from "./staging.ts";
import { swapIn } from "./swap.ts";

const appId = "com.zumo.desktop";
let root: string;
let place: string;
let update: string;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "swap-"));
  place = makeBundle(join(root, "Applications/Zumo.app"), { build: "401", extension: true });
  update = makeBundle(join(root, "updates/Zumo.app"), { build: "402", extension: true });
});
afterEach(() => rm(root, { recursive: true }));

const swap = (changes: Partial<Parameters<typeof swapIn>[0]> = {}) =>
  swapIn({ update, place, appId, run: macTools(root), begin: () => {}, ...changes });

const buildAt = async (bundle: string) =>
  /build (\d+)/.exec(await readFile(join(bundle, "Contents/MacOS/zmd"), "utf8"))?.[1];
const beside = () => readdir(join(root, "Applications"));

/** Renames for real, except those (counted from 1) that fail. */
const failing = (...faults: readonly number[]) => {
  // One swap counts through: 1 parks the installed bundle, 2 puts the update in its place, and 3,
  // reached only when 2 failed, brings the parked one back.
  let count = 0;
  return (from: string, to: string) => {
    count += 1;
    if (faults.includes(count)) throw Object.assign(new Error(`EACCES ${count}`), { code: "EACCES" });
    renameSync(from, to);
  };
};

const register = (uuid: string) =>
  changeMac(root, () => ({
    extensions: [{ id: `${appId}.drive`, uuid, path: `${place}/Contents/Extensions/ZumoFileSystem.appex` }],
  }));

test("the bundles trade places, and the old one goes once the system knows the new one's drive", async () => {
  // This has to come before the swap, which writes the ids it finds into the staging folder. OLD
  // is what clearStaging later compares with.
  register("OLD");
  await swap();
  expect(await buildAt(place)).toBe("402");
  const [staging] = (await beside()).filter((name) => name.startsWith("."));
  expect(await buildAt(join(root, "Applications", staging!, "Zumo.app"))).toBe("401");

  // The staging folder of a running process stays; this test's process stands for the one that ended.
  const ended = staging!.replace(`-${process.pid}-`, "-4194305-");
  renameSync(join(root, "Applications", staging!), join(root, "Applications", ended));
  expect(await clearStaging(place, appId, macTools(root))).toEqual([
    `${ended}: kept: com.zumo.desktop.drive in ${place} is still registered as OLD, as before the update`,
  ]);
  // NEW isn't among the recorded ids, which proves that the system has read the new bundle, so the
  // parked one may go.
  register("NEW");
  expect(await clearStaging(place, appId, macTools(root))).toEqual([]);
  expect(await beside()).toEqual(["Zumo.app"]);
});

test.each([
  ["the first rename fails", { rename: failing(1) }, "EACCES 1"],
  ["the second rename fails", { rename: failing(2) }, "EACCES 2"],
  ["the update is gone", { update: "/nowhere/Zumo.app" }, "ENOENT"],
  [
    "the install was taken over",
    {
      // It throws when the staging folder exists but nothing has been renamed yet, so removing
      // that folder is all the undoing needed.
      begin() {
        throw new Error("taken over");
      },
    },
    "taken over",
  ],
])("when %s, the old bundle stands in place and nothing is left beside it", async (_, changes, reason) => {
  await expect(swap(changes)).rejects.toThrow(reason);
  expect(await buildAt(place)).toBe("401");
  expect(await beside()).toEqual(["Zumo.app"]);
});

test("when even the way back fails, the only copy of the app is kept and named", async () => {
  // Renames 2 and 3 fail, so the error leaves swapIn before the staging folder is discarded.
  // Discarding it here would delete the last copy.
  const failure = await swap({ rename: failing(2, 3) }).catch(String);
  // The place itself is empty now, so the staging folder is the only entry.
  const [staging] = await beside();
  const kept = join(root, "Applications", staging!, "Zumo.app");
  expect(await buildAt(kept)).toBe("401");
  expect(failure).toContain(`the app now lies at ${kept}`);
});

test("an update on another volume is copied before the swap", async (context) => {
  // A folder here is on another device than the temporary one, so a plain rename of the update
  // would fail. Where it can't be made, the test is skipped.
  const other = await mkdtemp("/dev/shm/swap-").catch(() => context.skip());
  try {
    await mkdir(other, { recursive: true });
    await swap({ update: makeBundle(join(other, "Zumo.app"), { build: "402" }) });
    expect(await buildAt(place)).toBe("402");
  } finally {
    await rm(other, { recursive: true });
  }
});
