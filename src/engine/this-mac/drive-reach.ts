import { LocalDriveNetworkVolumes } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { mounted, type MacState, type ThisMac } from "./state.ts";
import type { Drive } from "./status-files.ts";

export interface DriveReach {
  /** Opens the drive, which lets macOS ask the person for access; undefined when nobody knows. */
  readonly ask: () => Promise<MacState["reached"]>;
  /** Asks again where the drive's news call for it. */
  readonly heard: (previous: Drive | undefined) => void;
}

/** A refusal may have been taken back in System Settings. */
const askAgainMs = 5000;

/** macOS treats the drive as a network volume, and may keep the app from it. */
export function driveReach(mac: ThisMac): DriveReach {
  const { state } = mac;
  let askedAt = 0;

  const ask = async (): Promise<MacState["reached"]> => {
    if (!state.drive || !mounted(mac)) return state.reached;
    askedAt = mac.clock.now();
    const answer = await mac.reach(state.drive.at).catch((error: unknown) => {
      void mac.log("drive:reach", { error: String(error) });
      return state.reached;
    });
    askedAt = mac.clock.now();
    if ((answer === "allowed" || answer === "declined") && answer !== state.reached) {
      void mac.log("drive:network-volumes", { answer });
      state.reached = answer;
      mac.publish();
    }
    return state.reached;
  };

  return {
    ask,
    heard(previous) {
      const isShutOut = state.reached === "allowed" && isBlocked(state.drive) && !isBlocked(previous);
      const isDue = state.reachOnMount && mounted(mac);
      const isOld = state.reached === "declined" && mac.clock.now() - askedAt > askAgainMs;
      if (isShutOut) state.reached = undefined;
      if (isDue) state.reachOnMount = false;
      if (isShutOut || isDue || isOld) void ask();
    },
  };
}

function isBlocked(drive: Drive | undefined): boolean {
  return drive?.drive.networkVolumes === LocalDriveNetworkVolumes.UNDECIDED;
}
