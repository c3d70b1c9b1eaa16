/*
 * Exercises the unlisting of app copies, the clearing of staging folders and the reading of a
 * registry dump on real files in a fresh temporary folder. The system's tools are played by
 * macTools(root), and changeMac and readMac set and read the registry that those tools work on. So
 * root ties a test's files to its tools, and home is made anew in it before each test.
 */
import { link, mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { makeBundle } from "~/stand-ins/mac/bundle.ts";
import { changeMac, readMac } from "~/stand-ins/mac/state.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import { dumpAppRegistry, listedAs } from "./app-registry.ts";
import { clearStaging, stagingFolder } from "./staging.ts";
import { strayScan, unlistPaths } from "./strays.ts";

const appId = "com.zumo.desktop";
let root: string;
let home: string;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "strays-"));
  home = makeBundle(join(root, "Zumo.app"));
});
afterEach(() => rm(root, { recursive: true }));

test("the scan unlists other copies of the app, once per version unless forced", async () => {
  const stray = makeBundle(join(root, "Downloads/Zumo.app"));
  // The registry lists this one under appId, but its own bundle says com.zumo.desktop.dev. The
  // scan believes the bundle, so it stays listed.
  const development = makeBundle(join(root, "Downloads/Zumo Dev.app"), { identifier: `${appId}.dev` });
  // Nothing exists at this path, so no id can be read from it, and the registry's word is enough
  // to unlist it.
  const gone = "/Volumes/Zumo/Zumo.app";
  const list = () =>
    changeMac(root, () => ({
      listed: [home, stray, development, gone].map((path) => ({ path, identifier: appId })),
    }));
  const run = macTools(root);
  const scan = strayScan({
    appId,
    home,
    version: "1.0.0",
    record: join(root, "strays-unlisted"),
    log: () => Promise.resolve(),
    run,
    async *dump() {
      yield* (await run("lsregister", ["-dump"])).stdout.split("\n");
    },
  });
  const listed = () => readMac(root).listed.map(({ path }) => path);
  list();
  await scan(false);
  expect(listed()).toEqual([home, development]);
  expect(await readFile(join(root, "strays-unlisted"), "utf8")).toBe("1.0.0");
  list();
  // The record now equals the version, so this call returns before it looks at the registry, and
  // the stray listed again stays.
  await scan(false);
  expect(listed()).toContain(stray);
  await scan(true);
  expect(listed()).not.toContain(stray);
});

test("home is never unlisted, by whatever path it is named, nor what a staging folder holds", async () => {
  const file = join(root, "home");
  await writeFile(file, "");
  // A hard link shares the inode of home, which is what unlistPaths compares once the paths
  // differ.
  await link(file, join(root, "other name"));
  // This path is never created: the staging folder's name alone protects what lies in it.
  const parked = join(stagingFolder(file), "Zumo.app");
  expect(
    await unlistPaths([file, join(root, "other name"), parked, "/gone/Zumo.app"], file, macTools(root)),
  ).toEqual(["/gone/Zumo.app"]);
});

test("only the ended processes' staging folders go, and never what a link of such a name leads to", async () => {
  const named = (pid: number) => stagingFolder(home).replace(`-${process.pid}-`, `-${pid}-`);
  // The link needs an ended process's number too. With a running one it would be skipped for that,
  // and the check that it is no real folder would go untested.
  const [running, ended, linked] = [named(process.pid), named(4_194_305), named(4_194_306)];
  await mkdir(running);
  await mkdir(join(ended, "Zumo.app"), { recursive: true });
  await mkdir(join(root, "precious"));
  await symlink(join(root, "precious"), linked);
  expect(await clearStaging(home, appId, macTools(root))).toEqual([]);
  const left = (await readdir(root)).map((name) => join(root, name));
  expect(left).toEqual(expect.arrayContaining([running, linked, join(root, "precious")]));
  expect(left).not.toContain(ended);
});

test("a registry that never stops listing is cut off, and what it said until then counts", async () => {
  const program = join(root, "lsregister");
  await writeFile(
    program,
    "#!/bin/sh\nprintf 'path: /a b/Zumo.app (0x1f)\\nname: x\\nidentifier: com.zumo.desktop\\n-----\\n'\nsleep 60\n",
    { mode: 0o755 },
  );
  // Only these two are faked, so the script's process and its output go on in real time.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const dump = async function* () {
    for await (const line of dumpAppRegistry(program)) {
      yield line;
      // Nothing follows any more, and its time is over.
      if (line.startsWith("-----")) vi.runAllTimers();
    }
  };
  // The space in the path is kept, while the trailing (0x1f) is cut off.
  expect(await listedAs(appId, dump())).toEqual(["/a b/Zumo.app"]);
});
