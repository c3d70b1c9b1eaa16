/*
 * Derives from the shared ThisMac the message that tells the pages how this Mac stands, without
 * changing anything. computerState settles on one state by testing conditions in a fixed order.
 * computerMessage then fills in what goes with that state, and returns early with a few fields
 * where there is no enrollment to describe. eligible asks the same function, so it agrees with
 * what the pages show.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  LocalComputerBackground,
  LocalComputerKeep,
  LocalComputerMenuBar,
  type LocalComputerSchema,
  LocalComputerState,
  type LocalDriveSchema,
  LocalDriveNetworkVolumes,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { background, connected, disconnected, mine, type ThisMac } from "./state.ts";
import { isOldSystem } from "./zmd.ts";

const {
  CONNECTED,
  CONNECTING,
  STOPPED,
  SIGNED_OUT,
  UNSPECIFIED,
  OTHER_ACCOUNT,
  UNAVAILABLE,
  UNSUPPORTED_OS,
} = LocalComputerState;

const restartNotes: Readonly<Record<string, string>> = {
  restart_deferred:
    "Zumo’s runtime restarts onto its update once work on this Mac finishes. New work waits until then.",
  restart_ejecting: "Ejecting the drive so Zumo’s runtime can restart onto its update…",
  restart_ready: "Restarting Zumo’s runtime onto its update…",
};

/** This Mac as the pages see it. */
export function computerMessage(mac: ThisMac): MessageInitShape<typeof LocalComputerSchema> {
  const { state } = mac;
  const { name, saved } = state;
  const now = computerState(mac);
  if (now === UNSPECIFIED) return { state: now, name, error: state.unread };
  if (now === SIGNED_OUT) {
    // A sign-out under way goes before what an earlier one left, and without either the key is
    // absent. The daemon's start clears leftForSignIn.
    const signOut = state.signingOut?.left ?? state.leftForSignIn;
    return { state: now, name, ...(signOut && { signOut }) };
  }
  if (now === UNAVAILABLE || now === UNSUPPORTED_OS) return { state: now, name };
  // Once nothing is unfinished, an old keep no longer counts. UNSPECIFIED also holds back kept
  // below, which goes out only with FILES.
  const keep = state.unfinished ? state.keep : LocalComputerKeep.UNSPECIFIED;
  const drive = driveMessage(mac);
  return {
    state: now,
    name,
    error: state.stopped || state.error || state.unread,
    unfinished: state.unfinished,
    keep,
    ...(keep === LocalComputerKeep.FILES && state.kept && { kept: state.kept }),
    background: backgroundOf(mac),
    ...(drive && { drive }),
    ...(state.toolbox && { toolbox: state.toolbox }),
    restart: restartNotes[state.status?.state ?? ""] ?? "",
    disconnected: disconnected(mac),
    menuBar: state.menuBar ? LocalComputerMenuBar.SHOWN : LocalComputerMenuBar.HIDDEN,
    ...(saved &&
      now !== OTHER_ACCOUNT && {
        workspaceId: saved.workspaceID,
        workspaceName: saved.workspaceName,
        computerId: saved.nodeID,
      }),
  };
}

/** What this Mac is to the signed-in person; the first that holds. */
function computerState(mac: ThisMac): LocalComputerState {
  const { user, available, saved, removed, enrolling, child, halted } = mac.state;
  // Undefined means not known yet, while another falsy user means signed out. Testing !user first
  // would show SIGNED_OUT before the session has been read.
  if (user === undefined || available === undefined) return UNSPECIFIED;
  if (!user) return SIGNED_OUT;
  if (!available) return isOldSystem(mac) ? UNSUPPORTED_OS : UNAVAILABLE;
  // Hides all that follows: somebody else's enrollment reads as OTHER_ACCOUNT even if it was
  // removed or its daemon runs, and computerMessage then leaves out its workspace and computer
  // ids.
  if (saved && !mine(mac, saved)) return OTHER_ACCOUNT;
  if (removed) return LocalComputerState.REMOVED;
  // Opening a page renews the enrollment, which a Mac at work doesn't notice.
  if (enrolling && !connected(mac)) return CONNECTING;
  // Connecting saves a new record before the API has named its gateway, so a saved record alone
  // doesn't mean that this Mac is enrolled.
  if (!saved?.gatewayURL) return LocalComputerState.NOT_CONNECTED;
  // Without a child, a background agent still counts as running unless halt ended it, so it falls
  // through to CONNECTING until it connects.
  if (!child && (!background(mac) || halted)) return STOPPED;
  return connected(mac) ? CONNECTED : CONNECTING;
}

/** This Mac is enrolled for the signed-in person, whether it runs or not. */
export function eligible(mac: ThisMac): boolean {
  return [CONNECTED, CONNECTING, STOPPED].includes(computerState(mac));
}

/** Whether macOS keeps the daemon working after the app quits. */
export function backgroundOf({ agent, state }: ThisMac): LocalComputerBackground {
  if (!agent) return LocalComputerBackground.UNSPECIFIED;
  if (state.agent === "requires-approval") return LocalComputerBackground.NEEDS_APPROVAL;
  if (state.agent !== "enabled") return LocalComputerBackground.OFF;
  return state.unloaded ? LocalComputerBackground.NEXT_LOGIN : LocalComputerBackground.ON;
}

function driveMessage({
  state: { drive, reached },
}: ThisMac): MessageInitShape<typeof LocalDriveSchema> | undefined {
  // Until it is known whether macOS lets the app in, the daemon's own networkVolumes passes
  // unchanged; afterwards the app's finding replaces it, with UNSPECIFIED for allowed.
  if (!drive || !reached) return drive?.drive;
  const { DECLINED, UNSPECIFIED: ALLOWED } = LocalDriveNetworkVolumes;
  return { ...drive.drive, networkVolumes: reached === "declined" ? DECLINED : ALLOWED };
}
