/*
 * Asks `zmd` to move this Mac's support folder aside, and forgets the enrollment if the answer
 * names no pending work. The eject is ended and the daemon halted before the question. An empty
 * list then clears the enrollment and deletes the folders moved aside; otherwise the owner's
 * daemon starts again, an eject is requested, and the caller gets an error with the reason. The
 * reason also goes into the shared state while the asking session is still the current one.
 */
import { readdir } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { LocalComputerKeep } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { Log } from "~/src/shared/log.ts";
import { removeAll } from "~/src/shared/remove-all.ts";
import { listOf, recordOf, textOf, wholeNumber } from "~/src/shared/unknown-values.ts";
import type { Daemon } from "./daemon.ts";
import { forgetEnrollment } from "./enrollment.ts";
import { precondition } from "./failures.ts";
import type { SignOut } from "./sign-out.ts";
import { type KeptWork, mine, type ThisMac } from "./state.ts";
import { asked } from "./zmd.ts";

/**
 * Takes this Mac out of its enrollment, or fails when work would be lost. `begun` is the session that asked for
 * it, `discard` confirms which kept files may go.
 */
export type Retire = (begun: number, discard: string) => Promise<void>;

const retireMs = 120_000;

/** Why the old enrollment is kept, when all that the daemon names is this. */
const keeps: Readonly<Record<string, { readonly keep: LocalComputerKeep; readonly text: string }>> = {
  "drive files only on this Mac": {
    keep: LocalComputerKeep.FILES,
    text: "This Mac’s drive has files for its other organization that are only on this Mac.",
  },
  "drive unchecked": {
    keep: LocalComputerKeep.UNCHECKED,
    text: "Zumo couldn’t check this Mac’s drive for files only this Mac has.",
  },
  "drive in use": {
    keep: LocalComputerKeep.IN_USE,
    text: "Zumo couldn’t eject the drive while something on this Mac uses it. Close what has files open in ~/Zumo and try again.",
  },
};

export function retiring(mac: ThisMac, daemon: Daemon, signOut: SignOut): Retire {
  const { state, log } = mac;
  return async (begun, discard) => {
    await signOut.keepDrive();
    await daemon.halt();
    // A failed command leaves `answer` undefined, which is not the same as an empty list: the
    // enrollment is kept and the person is asked to try again.
    const answer = await moveAside(mac, discard).catch((error: unknown) => {
      void log("local-computer:unchecked", { error: String(error) });
    });
    const node = state.saved?.nodeID;
    if (answer?.pending.length === 0) {
      void log("local-computer:replaced", { node });
      forgetEnrollment(mac);
      await sweep(mac.folder, log);
      return;
    }

    void log("local-computer:kept", { node, pending: answer?.pending });
    // Undoes the halt above, but just for the signed-in owner and with a gateway to connect to.
    const isOwn = mine(mac, state.saved) && !!state.saved.gatewayURL;
    if (state.session === begun && isOwn) await daemon.start();
    // `eject` looks at the owner itself and returns without work when the record is the signed-in
    // person's, so it can follow the restart above.
    void signOut.eject();
    if (!answer)
      throw precondition(
        "Zumo couldn’t check this Mac for changes that haven’t uploaded, so it kept them. Try again.",
      );
    const [reason = ""] = answer.pending;
    // One reason must account for the whole list. Two entries of "drive in use" give IN_USE, while
    // "drive in use" with "drive unchecked", or a reason that `keeps` doesn't list, falls back to
    // the general text.
    const { keep, text } = (answer.pending.every((one) => one === reason) && keeps[reason]) || {
      keep: LocalComputerKeep.UNSPECIFIED,
      text: "This Mac still has changes for its other organization that haven’t uploaded.",
    };
    // Whoever signed in meanwhile asked for nothing.
    if (state.session === begun) {
      state.unfinished = true;
      state.keep = keep;
      state.kept = keep === LocalComputerKeep.FILES ? answer.kept : undefined;
    }
    throw precondition(text);
  };
}

interface Answer {
  /** What would be lost. */
  readonly pending: readonly string[];
  readonly kept: KeptWork | undefined;
}

async function moveAside(mac: ThisMac, discard: string): Promise<Answer> {
  // A sibling of the folder, with the time in its name: `/a/zmd` retired at 1700 becomes
  // `/a/zmd-replaced-1700`. `sweep` finds it by that prefix, so the two must change together.
  const retired = `${mac.folder}-replaced-${mac.clock.now()}`;
  const confirmed = discard ? ["--discard-kept", discard] : [];
  const { pending, kept } = recordOf(
    await asked(mac, ["--retire", "--support-dir", mac.folder, "--to", retired, ...confirmed], retireMs),
  );
  // A missing list must not pass for an empty one, because an empty one makes the caller forget
  // the enrollment.
  if (!Array.isArray(pending)) throw new Error("zmd gave no answer about pending work");
  const { files, spaces, examples, confirm } = recordOf(kept);
  return {
    pending: pending.map(String),
    kept: kept
      ? {
          files: wholeNumber(files),
          spaces: textsOf(spaces),
          examples: textsOf(examples),
          confirm: textOf(confirm),
        }
      : undefined,
  };
}

function textsOf(value: unknown): string[] {
  return listOf(value).filter((one) => typeof one === "string");
}

/** Removes the folders of enrollments that were replaced. */
export async function sweep(folder: string, log: Log): Promise<void> {
  const parent = dirname(folder);
  // A parent that can't be read counts as having nothing to remove.
  const names = await readdir(parent).catch(() => []);
  // Each removal catches its own failure, so one stubborn folder neither stops the others nor
  // fails a retirement that is already done. What stays is matched again by the next sweep.
  await Promise.all(
    names
      .filter((name) => name.startsWith(`${basename(folder)}-replaced-`))
      .map((name) =>
        removeAll(join(parent, name)).catch((error: unknown) =>
          log("local-computer:unswept", { error: String(error) }),
        ),
      ),
  );
}
