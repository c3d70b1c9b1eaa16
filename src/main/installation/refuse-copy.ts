import { access, readFile, stat } from "node:fs/promises";
import { basename, join } from "node:path";
import type { Log } from "~/src/shared/log.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import { type DiskImage, imageHolding, translocatedFrom } from "./copy-facts.ts";
import { ejectAfter } from "./eject.ts";
import { moveInto, unmoved } from "./move-bundle.ts";
import { endOfLog, painted } from "./painted.ts";
import type { ProgressWindow } from "./progress-window.ts";
import { unlistPaths } from "./strays.ts";

const toolLimitMs = 10_000;
const openLimitMs = 20_000;

/** Tells the installed copy that another one opened it. */
export const handedOverArgument = "--zumo-handed-over";

/** What the refused copy shows and does besides files and tools. */
export interface CopySurfaces {
  /** Asks with a warning; answers whether the person chose the action. */
  readonly ask: (message: string, detail: string, action: string) => Promise<boolean>;
  readonly tell: (title: string, text: string) => void;
  readonly progress: (title: string, text: string, stop: () => void) => ProgressWindow;
  /** From now on, runs this in place of quitting. */
  readonly onQuit: (run: (() => void) | undefined) => void;
  readonly releaseLock: () => void;
  /** Ends the process at once. */
  readonly exit: () => void;
}

interface RefusedCopy {
  /** Where the app belongs. */
  readonly home: string;
  /** The bundle that runs instead. */
  readonly bundle: string;
  /** File name of the app's program. */
  readonly program: string;
  /** The log that this copy and the installed one share. */
  readonly mainLog: string;
  readonly log: Log;
  readonly run: RunTool;
  readonly surfaces: CopySurfaces;
  readonly eject?: (image: DiskImage) => void;
  /** Where disk images are mounted. */
  readonly volumes?: string;
}

/** Explains why this copy doesn't run, brings the app to its place if the person likes, and opens it there. */
export async function refuseCopy(copy: RefusedCopy): Promise<void> {
  const { home, bundle, log, run, surfaces } = copy;
  const name = basename(home, ".app");
  const facts = await gatherFacts(copy);
  const { original, image } = facts;
  const ways = waysOut(copy, facts);
  const isInstalled = await holdsApp(copy);
  if (isInstalled) await ways.unlist();
  void log("copy:refused", { bundle, original, image, installed: isInstalled });

  if (original === home) {
    if (await clearQuarantine(home, run)) return ways.handOver(false);
    void log("copy:quarantined", { home });
    surfaces.tell(
      `${name} can’t open from your Applications folder`,
      `macOS still marks ${home} as downloaded, and this account can’t clear that. Open ${name} once from the account that installed it, or install it again.`,
    );
    return ways.exit(false);
  }

  const place = image ? `${name} is running from its disk image.` : `This copy of ${name} is at ${original}.`;
  const ask = (offer: string, action: string) =>
    surfaces.ask(`Open ${name} from your Applications folder`, `${place} ${offer}`, action);
  if (!isInstalled) return moveHome(copy, facts, ways, ask);
  const agreed = await ask("Open the one in your Applications folder instead.", `Open ${name}`);
  return agreed ? ways.handOver(false) : ways.exit(false);
}

interface WaysOut {
  /** Takes this copy off the system's list, so that nothing opens it again. */
  readonly unlist: () => Promise<unknown>;
  /** Ends this copy, and ejects the disk image that it came on if that is wanted. */
  readonly exit: (eject: boolean) => Promise<void>;
  /** Opens the installed app and ends when that shows its window. `landed` tells that this copy put it there. */
  readonly handOver: (landed: boolean, moving?: ProgressWindow) => Promise<void>;
}

function waysOut(copy: RefusedCopy, { original, image }: Facts): WaysOut {
  const { home, bundle, log, run, surfaces } = copy;
  const name = basename(home, ".app");
  const listed = [bundle, ...(original === bundle || original === home ? [] : [original])];
  const unlist = () => unlistPaths(listed, home, run);
  let exiting = false;

  const exit = async (eject: boolean): Promise<void> => {
    if (exiting) return;
    exiting = true;
    await unlist();
    if (eject && image && !image.writable)
      (copy.eject ?? ((ejected) => ejectAfter(process.pid, ejected)))(image);
    surfaces.exit();
  };

  return {
    unlist,
    exit,
    async handOver(landed, moving) {
      const leave = () => void exit(false);
      const [title, text] = [`Opening ${name}`, `Opening ${name}…`];
      const progress = moving ?? surfaces.progress(title, text, leave);
      if (moving) moving.become(title, text, leave);
      progress.show();
      surfaces.onQuit(leave);
      await unlist();
      // While this copy holds the lock, the installed one would take itself for a second start and end at once.
      surfaces.releaseLock();
      const startedAt = Date.now();
      const end = await endOfLog(copy.mainLog);
      const opened =
        (await holdsApp(copy)) &&
        (await openInstalled(copy)) &&
        (await painted(copy.mainLog, end, startedAt + openLimitMs).catch((error: unknown) => {
          void log("copy:watch", { error: String(error) });
          return false;
        }));
      await log(opened ? "copy:opened" : "copy:unopened", { ms: Date.now() - startedAt });
      if (exiting) return;
      if (!opened) {
        progress.destroy();
        surfaces.tell(`${name} didn’t open`, `Open ${name} from your Applications folder.`);
      }
      await exit(opened && landed);
    },
  };
}

/** Brings the app to its place, where none is yet, and opens it there. */
async function moveHome(
  copy: RefusedCopy,
  { original, image, translocated }: Facts,
  { exit, handOver }: WaysOut,
  ask: (offer: string, action: string) => Promise<boolean>,
): Promise<void> {
  const { home, bundle, log, run, surfaces } = copy;
  const name = basename(home, ".app");
  const stop = new AbortController();
  const moving = surfaces.progress(
    `Moving ${name} to Applications`,
    `Moving ${name} to your Applications folder…`,
    () => stop.abort(),
  );
  void moving.drawn.then(() => log("copy:drawn"));
  if (!(await ask("Move it to your Applications folder to use it.", "Move to Applications")))
    return exit(true);

  moving.show();
  surfaces.onQuit(() => stop.abort());
  // An unconfirmed translocated bundle is a read-only view: its source can't be moved away.
  const copies = image !== undefined || (translocated && original === bundle);
  void log("copy:move", { copy: copies });
  let landed = false;
  try {
    const left = await moveInto({ source: original, target: home, copy: copies, signal: stop.signal, run });
    landed = true;
    if (left) void log("copy:original-left", { original, error: left });
    await clearQuarantine(home, run);
  } catch (error) {
    if (!stop.signal.aborted) {
      void log("copy:unmoved", { error: String(error) });
      if (!(await holdsApp(copy))) {
        moving.destroy();
        surfaces.tell(`${name} couldn’t move to Applications`, unmoved(error, name, home));
        return exit(false);
      }
      void log("copy:installed-meanwhile", { home });
    }
  }
  surfaces.onQuit(undefined);
  if (stop.signal.aborted) {
    await log("copy:stopped", { moved: landed });
    return exit(false);
  }
  return handOver(landed, moving);
}

interface Facts {
  /** Where the person's copy really lies. */
  readonly original: string;
  readonly translocated: boolean;
  readonly image?: DiskImage;
}

async function gatherFacts({ bundle, log, run, volumes = "/Volumes/" }: RefusedCopy): Promise<Facts> {
  const printed = async (tool: string, args: readonly string[]) =>
    run(tool, args, { timeoutMs: toolLimitMs }).then(
      ({ stdout }) => stdout,
      (error: unknown) => {
        void log("copy:tool", { tool, error: String(error) });
        return "";
      },
    );
  const translocated = bundle.includes("/AppTranslocation/");
  const source = translocated ? translocatedFrom(await printed("/sbin/mount", []), bundle) : undefined;
  // The path was read out of a text. Before anything there is moved or deleted, it has to hold the very same app.
  const original = source && (await hasSameInfo(source, bundle)) ? source : bundle;
  const image = original.startsWith(volumes)
    ? imageHolding(await printed("/usr/bin/hdiutil", ["info", "-plist"]), original)
    : undefined;
  return { original, translocated, ...(image && { image }) };
}

async function hasSameInfo(one: string, other: string): Promise<boolean> {
  return Promise.all([one, other].map((bundle) => readFile(join(bundle, "Contents/Info.plist")))).then(
    ([left, right]) => left!.equals(right!),
    () => false,
  );
}

/** Whether the app is installed at its place. */
async function holdsApp({ home, program }: RefusedCopy): Promise<boolean> {
  try {
    await access(join(home, "Contents/Info.plist"));
    const found = await stat(join(home, "Contents/MacOS", program));
    return found.isFile() && found.size > 0;
  } catch {
    return false;
  }
}

/** Whether home is free of the mark that macOS puts on downloads. */
async function clearQuarantine(home: string, run: RunTool): Promise<boolean> {
  const xattr = (...args: readonly string[]) =>
    run("/usr/bin/xattr", [...args, "com.apple.quarantine", home], { timeoutMs: toolLimitMs }).then(
      () => true,
      () => false,
    );
  await xattr("-d", "-r");
  return !(await xattr("-p"));
}

async function openInstalled({ home, log, run }: RefusedCopy): Promise<boolean> {
  return run("/usr/bin/open", ["-n", home, "--args", handedOverArgument], { timeoutMs: toolLimitMs }).then(
    () => true,
    (error: unknown) => {
      void log("copy:open", { error: String(error) });
      return false;
    },
  );
}
