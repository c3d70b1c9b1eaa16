import { AppUpdatePhase } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import type { Choice } from "~/src/shared/feed.ts";
import type { Log } from "~/src/shared/log.ts";
import { messageOf } from "~/src/shared/message-of.ts";
import { clearUnpacked } from "./unpack.ts";
import type { UpdateState } from "./update-state.ts";

const notInstalled = "Zumo couldn’t install the update, so this version keeps running.";
const notVerified = "Zumo couldn’t verify the update, so this version keeps running.";

export interface InstallSteps {
  readonly log: Log;
  /** Lets the daemon finish its work; the given function shows what it waits for. */
  readonly hold: (note: (text: string) => void) => Promise<void>;
  readonly release: () => void;
  /** Unpacks an archive and answers the verified bundle. */
  readonly stage: (archive: string) => Promise<string>;
  /** Replaces the running app. It only ever answers that this failed. */
  readonly install: (bundle: string) => Promise<unknown>;
}

/** A failed install with the sentence that people read. */
class InstallFailure extends Error {
  constructor(
    readonly sentence: string,
    cause: unknown,
  ) {
    super(messageOf(cause), { cause });
  }
}

/** Installs the update that waits. One that works out ends the app, so this settles only once it failed. */
export async function installUpdate(
  state: UpdateState,
  { log, hold, release: endHold, stage, install }: InstallSteps,
  /** The release this installation is offered now. */
  choose: () => Promise<Choice | undefined>,
): Promise<void> {
  if (state.isInstalling || !state.waiting) return;
  state.isInstalling = true;
  const { release, archive } = state.waiting;
  const { version, build } = release;
  const note = (text: string) => state.show({ phase: AppUpdatePhase.INSTALLING, version, note: text });
  try {
    note("Getting ready to update…");
    // A release may have been withdrawn since it was downloaded. Without an answer the install goes on.
    const offered = await choose().then(
      (choice) => choice?.release.build,
      () => build,
    );
    if (offered !== build) {
      state.waiting = undefined;
      throw new Error("no longer offered");
    }
    note("Verifying the update…");
    const bundle = await stage(archive).catch((error: unknown) => {
      throw new InstallFailure(notVerified, error);
    });
    await hold(note).catch((error: unknown) => {
      throw new InstallFailure(messageOf(error), error);
    });
    state.show({ phase: AppUpdatePhase.INSTALLING, version, note: "Restarting Zumo…", restarting: true });
    void log("update:installing", { build });
    await install(bundle).catch((error: unknown) => {
      throw new InstallFailure(messageOf(error) || notInstalled, error);
    });
    throw new Error("the app didn't restart");
  } catch (error) {
    void log("update:install", { error: messageOf(error) });
    endHold();
    await clearUnpacked(archive).catch(() => {});
    state.isInstalling = false;
    const sentence = error instanceof InstallFailure ? error.sentence : notInstalled;
    state.show(state.waiting ? { phase: AppUpdatePhase.READY, version, error: sentence } : {});
  }
}
