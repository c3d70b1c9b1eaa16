import {
  type LocalComputer,
  LocalComputerKeep,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { fileCountText } from "../mac-texts.ts";

const { CONNECTED, CONNECTING, STOPPED, NOT_CONNECTED, REMOVED } = LocalComputerState;

/** Where the person is, and what they call the place this Mac is enrolled in. */
export interface MacPlace {
  /** The organization this Mac belongs to; empty for none. */
  readonly home: string;
  /** The active organization. */
  readonly here: string;
  readonly activeWorkspaceId: string;
}

/** What this Mac is to the person who looks at it from the active organization. */
export interface MacSituation extends MacPlace {
  readonly state: LocalComputerState;
  /** Where connecting it again would enroll it. */
  readonly target: string;
  /** It belongs to another organization of the same person. */
  readonly isElsewhere: boolean;
  /** It can't be used from here as it is. */
  readonly isForeign: boolean;
  readonly isDisconnected: boolean;
  readonly isConnecting: boolean;
  /** Why an attempt to connect it here kept the old enrollment. */
  readonly heldBy: LocalComputerKeep | undefined;
  /** Whose its old drive is. */
  readonly owner: string;
}

export function macSituation(
  mac: LocalComputer | undefined,
  place: MacPlace,
  isRequested: boolean,
): MacSituation {
  const state = mac?.state ?? LocalComputerState.UNSPECIFIED;
  const { activeWorkspaceId } = place;
  const isDisconnected = !!mac?.disconnected;
  const isElsewhere =
    !!mac?.workspaceId &&
    activeWorkspaceId !== "" &&
    mac.workspaceId !== activeWorkspaceId &&
    [CONNECTED, CONNECTING, STOPPED, NOT_CONNECTED, REMOVED].includes(state);
  const isForeign = isElsewhere || state === LocalComputerState.OTHER_ACCOUNT;
  return {
    ...place,
    state,
    target: mac?.workspaceId || activeWorkspaceId,
    isElsewhere,
    isForeign,
    isDisconnected,
    isConnecting: isRequested || (state === CONNECTING && !isDisconnected),
    heldBy: isForeign && mac?.unfinished ? mac.keep : undefined,
    owner: isElsewhere ? place.home : "another account",
  };
}

/** Why a Mac that belongs elsewhere isn't here, and what the person can do about it. */
export function foreignMacText(situation: MacSituation, keptFiles: bigint): string {
  const { heldBy, isElsewhere, isDisconnected, home, here, owner } = situation;
  switch (heldBy) {
    case LocalComputerKeep.FILES:
      return `This Mac’s drive has ${fileCountText(keptFiles)} for ${owner} that only this Mac has, so Zumo kept them. Move them out of ~/Zumo or delete them, and empty the Trash, then connect this Mac here again.`;
    case LocalComputerKeep.UNCHECKED:
      return `Zumo couldn’t check this Mac’s drive for files only this Mac has, so it kept this Mac with ${owner}. If the Zumo filesystem is off, turn it on in System Settings; then connect this Mac here again.`;
    case LocalComputerKeep.IN_USE:
      return `Zumo couldn’t eject the drive for ${owner} while something on this Mac uses it. Close what has files open in ~/Zumo, then connect this Mac here again.`;
    case LocalComputerKeep.UNSPECIFIED:
      return isElsewhere
        ? `This Mac still has changes for ${home} that haven’t uploaded. Switch to ${home} to let them finish, then connect it here.`
        : "This Mac still has changes for another account that haven’t uploaded. Sign in as that account to let them finish, then connect it here.";
    default:
  }
  if (isDisconnected)
    return `This Mac was disconnected from Zumo, as when its setup there was lost. Connect it to ${here} to use it here.`;
  return isElsewhere
    ? `This Mac belongs to ${home}. Switch to it, or connect this Mac to ${here} instead.`
    : `This Mac is connected to another account. Connect it to ${here} to use it here.`;
}

/** How this Mac stands, in a word or two; undefined while there is nothing to say. */
export function macStatus(
  situation: MacSituation,
): { readonly text: string; readonly mark: "on" | "off" | "busy" } | undefined {
  const { state, home, isForeign, isElsewhere, isDisconnected, isConnecting } = situation;
  const off = (text: string) => ({ text, mark: "off" }) as const;
  if (isForeign) return off(isDisconnected ? "Disconnected" : isElsewhere ? `In ${home}` : "Another account");
  if (isConnecting) return { text: "Connecting", mark: "busy" };
  switch (state) {
    case LocalComputerState.UNSPECIFIED:
    case LocalComputerState.SIGNED_OUT:
      return undefined;
    case CONNECTED:
      return { text: "Connected", mark: "on" };
    case LocalComputerState.UNAVAILABLE:
      return off("Can’t run commands");
    case LocalComputerState.UNSUPPORTED_OS:
      return off("Needs macOS 26.6");
    case STOPPED:
      return off("Stopped");
    case REMOVED:
      return off("Removed");
    default:
      return off(isDisconnected ? "Disconnected" : "Not connected");
  }
}
