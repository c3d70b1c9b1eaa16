/*
 * Boils the Mac's state down to the few words and flags that the menu-bar item shows. It reads the
 * shared state and changes nothing, so it can be called at each publish. The runtime, the drive
 * and the background each get their own function, and the two flags about the drive come from the
 * same state as its line.
 */
import {
  LocalComputerBackground,
  type LocalDrive,
  LocalDriveState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { ThisMacSummary } from "~/src/shared/engine-messages.ts";
import { backgroundOf, eligible } from "./computer-message.ts";
import { agentPid, connected, disconnected, mounted, type ThisMac } from "./state.ts";

/**
 * MOUNTED isn't here, because its line needs the mount point. States without an entry read "Drive
 * unavailable".
 */
const driveLines: Readonly<Partial<Record<LocalDriveState, string>>> = {
  [LocalDriveState.STARTING]: "Drive mounting…",
  [LocalDriveState.NEEDS_ENABLE]: "Drive off in System Settings",
  [LocalDriveState.EXTENSION_MISSING]: "Drive’s extension missing",
  [LocalDriveState.BLOCKED]: "Drive blocked: ~/Zumo holds other files",
  [LocalDriveState.UNKNOWN]: "Drive not responding",
};

/** What the menu-bar item says of this Mac. */
export function menuBarSummary(mac: ThisMac): ThisMacSummary {
  // Until a drive is known, its line is empty and enable is false. The item is shown only on
  // macOS, once availability is settled as true, and if the person wants it.
  const { state, platform } = mac;
  const drive = state.drive?.drive;
  return {
    shown: platform === "darwin" && state.available === true && state.menuBar,
    runtime: runtimeLine(mac),
    drive: drive ? driveLine(drive) : "",
    mounted: mounted(mac),
    enable:
      drive?.state === LocalDriveState.NEEDS_ENABLE || drive?.state === LocalDriveState.EXTENSION_MISSING,
    background: backgroundWord(mac),
    pending: state.doing,
    error: state.failed,
  };
}

/**
 * The first match wins, so the order counts: a daemon that runs without a connection, whether
 * child or background agent, reads as connecting, not as stopped.
 */
function runtimeLine(mac: ThisMac): string {
  if (disconnected(mac)) return "Disconnected from Zumo: reconnect this Mac in Zumo";
  if (connected(mac)) return "Connected to Zumo";
  if (mac.state.child || agentPid(mac) !== undefined) return "Connecting to Zumo…";
  return "Zumo’s runtime isn’t running";
}

function driveLine({ state, point }: Pick<LocalDrive, "state"> & { readonly point?: string }): string {
  if (state === LocalDriveState.MOUNTED) return `Drive mounted at ${point}`;
  return driveLines[state] ?? "Drive unavailable";
}

function backgroundWord(mac: ThisMac): ThisMacSummary["background"] {
  const { UNSPECIFIED, OFF, ON, NEEDS_APPROVAL, NEXT_LOGIN } = LocalComputerBackground;
  const now = backgroundOf(mac);
  switch (now) {
    case UNSPECIFIED:
      return "none";
    case OFF:
      // Off is worth showing only where the background could be turned on.
      return eligible(mac) ? "off" : "none";
    case ON:
      return "on";
    case NEEDS_APPROVAL:
      return "approval";
    case NEXT_LOGIN:
      return "next-login";
    default:
      // Fails to compile when the enum gains a value that has no word here.
      return now satisfies never;
  }
}
