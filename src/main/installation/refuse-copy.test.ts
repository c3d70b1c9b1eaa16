/*
 * Runs refuseCopy through to its exit on files in a temporary folder, with simulated Mac tools
 * whose state changeMac sets and readMac reads back. The surfaces push what people would see, and
 * the lock release and exit, to steps, so one array shows both the texts and their order. The app
 * bundles carry a program that logs a drawn window, the sign that painted looks for. The last test
 * works on endOfLog and painted alone.
 */
import { existsSync } from "node:fs";
import { appendFile, mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { RunTool } from "~/src/shared/tools.ts";
import { makeBundle, quarantineMark } from "~/stand-ins/mac/bundle.ts";
import { changeMac, readMac } from "~/stand-ins/mac/state.ts";
import { macTools } from "~/stand-ins/mac/tools.ts";
import type { DiskImage } from "./copy-facts.ts";
import { endOfLog, painted } from "./painted.ts";
import { refuseCopy } from "./refuse-copy.ts";

let root: string;
let home: string;
let mainLog: string;
let steps: string[];
let agrees: boolean;
/**
 * The latest handler given to onQuit; calling it plays the part of a person who quits.
 */
let quit: (() => void) | undefined;
let ejected: DiskImage[];

const windowLine = (pid: number) => `${JSON.stringify({ pid, event: "window:painted" })}\n`;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "copy-"));
  home = join(root, "Applications/Zumo.app");
  mainLog = join(root, "main.log");
  // moveInto makes its target with a plain mkdir, which fails unless the parent folder exists.
  await mkdir(dirname(home));
  // The log starts with an old window line, which must not pass for that of a newly opened app.
  await writeFile(mainLog, windowLine(1));
  [steps, agrees, quit, ejected] = [[], true, undefined, []];
});
afterEach(() => rm(root, { recursive: true }));

/** The app, whose program logs that its window is drawn. */
const app = (path: string) =>
  makeBundle(path, { program: `printf '{"event":"window:painted","pid":%s}\\n' $$ >> "${mainLog}"` });

const refuse = (bundle: string, run: RunTool = macTools(root)) =>
  refuseCopy({
    home,
    bundle,
    program: "Zumo",
    mainLog,
    log: () => Promise.resolve(),
    run,
    surfaces: {
      ask: (_, detail, action) => {
        steps.push(detail, action);
        return Promise.resolve(agrees);
      },
      tell: (title, text) => steps.push(`${title}: ${text}`),
      // A new window and one that becomes another both push their title, so steps doesn't tell the
      // two apart.
      progress: (title) => {
        steps.push(title);
        return {
          show: () => steps.push("shown"),
          become: (next) => steps.push(next),
          destroy: () => {},
          drawn: Promise.resolve(),
        };
      },
      onQuit: (next) => void (quit = next),
      releaseLock: () => steps.push("lock released"),
      exit: () => steps.push("exit"),
    },
    eject: (image) => ejected.push(image),
    volumes: join(root, "Volumes/"),
  });

/**
 * The steps expected whenever the installed app gets opened. The lock goes before the exit,
 * because the opened app can't take it while this one holds it.
 */
const opening = ["Opening Zumo", "shown", "lock released", "exit"];

test("a copy in Downloads moves itself, opens the installed app and quits once that shows its window", async () => {
  const copy = app(join(root, "Downloads/Zumo.app"));
  await writeFile(join(copy, quarantineMark), "");
  // Listed beforehand, so the empty list at the end shows that the entry was taken out.
  changeMac(root, () => ({ listed: [{ path: copy, identifier: "com.zumo.desktop" }] }));
  await refuse(copy);
  expect(steps).toEqual([
    "Moving Zumo to Applications",
    `This copy of Zumo is at ${copy}. Move it to your Applications folder to use it.`,
    "Move to Applications",
    "shown",
    ...opening,
  ]);
  expect(existsSync(copy)).toBe(false);
  expect(await readdir(home)).toEqual(["Contents"]);
  expect(readMac(root).listed).toEqual([]);
  expect(ejected).toEqual([]);
});

test("a copy on a disk image is copied, and the image ejected; beside an installed app it only opens that", async () => {
  const point = join(root, "Volumes/Zumo");
  const copy = app(join(point, "Zumo.app"));
  const image = { file: "/Zumo.dmg", disk: "/dev/disk4", point, writable: false };
  changeMac(root, () => ({ images: [image] }));
  await refuse(copy);
  expect(steps[1]).toBe(
    "Zumo is running from its disk image. Move it to your Applications folder to use it.",
  );
  expect([existsSync(copy), existsSync(home)]).toEqual([true, true]);
  expect(ejected).toEqual([expect.objectContaining({ disk: "/dev/disk4", point })]);

  // The first run left the app in Applications, so the second only offers to open it, with no move
  // and no ejection.
  [steps, ejected] = [[], []];
  await refuse(copy);
  expect(steps).toEqual([
    "Zumo is running from its disk image. Open the one in your Applications folder instead.",
    "Open Zumo",
    ...opening,
  ]);
  expect(ejected).toEqual([]);
});

test("who declines keeps everything as it is", async () => {
  agrees = false;
  const copy = app(join(root, "Downloads/Zumo.app"));
  await refuse(copy);
  expect(steps.at(-1)).toBe("exit");
  expect([existsSync(copy), existsSync(home)]).toEqual([true, false]);
});

test("another thing in the app's place is left alone", async () => {
  // The folder isn't empty, so in moveInto rmdir can't remove it and mkdir then fails with EEXIST,
  // for which unmoved has the sentence expected below.
  await mkdir(join(home, "precious"), { recursive: true });
  const copy = app(join(root, "Downloads/Zumo.app"));
  await refuse(copy);
  expect(steps.at(-2)).toBe(`Zumo couldn’t move to Applications: Something other than Zumo is at ${home}.`);
  expect(await readdir(home)).toEqual(["precious"]);
  expect(existsSync(copy)).toBe(true);
});

test("quitting during the copy stops it and leaves nothing behind", async () => {
  const point = join(root, "Volumes/Zumo");
  const copy = app(join(point, "Zumo.app"));
  changeMac(root, () => ({ images: [{ file: "", disk: "/dev/disk4", point, writable: false }] }));
  const tools = macTools(root);
  // The tool finishes before the quit, so the staged files are there by then. An aborted signal
  // then makes the call fail before moveInto can rename them into place, and its cleanup has
  // something to remove.
  await refuse(copy, async (program, args, limits) => {
    const output = await tools(program, args, limits);
    if (program === "/usr/bin/ditto") {
      quit?.();
      limits?.signal?.throwIfAborted();
    }
    return output;
  });
  expect(steps.at(-1)).toBe("exit");
  // Applications must end up as empty as it began, with no half-made bundle in it.
  expect(await readdir(dirname(home))).toEqual([]);
});

test("the installed app started through its translocated view is cleared and opened", async () => {
  app(home);
  await writeFile(join(home, quarantineMark), "");
  const point = join(root, "AppTranslocation/0A1B2C3D-0000-4000-8000-00000000000A");
  const view = app(join(point, "d/Zumo.app"));
  // For this line translocatedFrom answers home: the text before " on " starts with a slash and
  // ends in .app, and the view's path lies under the point.
  changeMac(root, () => ({ mounts: [`${home} on ${point} (nullfs, local, read-only)`] }));
  await refuse(view);
  // Nobody is asked anything: steps holds nothing but the opening.
  expect(steps).toEqual(opening);
  expect(existsSync(join(home, quarantineMark))).toBe(false);
});

test("a drawn window is seen across a log rotation, but never one's own or one from before", async () => {
  const seen = async (change: () => Promise<void>) => {
    const end = await endOfLog(mainLog);
    await change();
    // With a look about every 100 ms, 250 ms leaves room for a few; an expected false waits out
    // the whole time.
    return painted(mainLog, end, Date.now() + 250);
  };
  expect(await seen(() => appendFile(mainLog, windowLine(process.pid)))).toBe(false);
  // Without its line break the line counts as still being written, so painted doesn't read it yet.
  expect(await seen(() => appendFile(mainLog, windowLine(2).trimEnd()))).toBe(false);
  // The break completes the line of pid 2 before the next end is taken, so that line belongs to
  // the past and only pid 3 can count.
  await appendFile(mainLog, "\n");
  const rotate = async () => {
    await appendFile(mainLog, windowLine(3));
    await rename(mainLog, join(root, "main.1.log"));
    // The new log has another inode and no window line, so painted must read main.1.log from the
    // old offset on to find pid 3.
    await writeFile(mainLog, "{}\n");
  };
  expect(await seen(rotate)).toBe(true);
  expect(await readFile(mainLog, "utf8")).toBe("{}\n");
});
