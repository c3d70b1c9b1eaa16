/*
 * Opens the drive in the Finder or a pane of System Settings, both with the macOS open command.
 * Each failure becomes a ConnectError with a sentence for the person. Pane addresses come from a
 * fixed table, while the drive's address is checked against the state first.
 */
import { realpath } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { Code, ConnectError } from "@connectrpc/connect";
import { LocalComputerItem } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { DriveReach } from "./drive-reach.ts";
import { precondition } from "./failures.ts";
import { mounted, type ThisMac } from "./state.ts";

const { DRIVE, FILE_SYSTEM_SETTINGS, BACKGROUND_SETTINGS, NETWORK_VOLUMES } = LocalComputerItem;

const scheme = "x-apple.systempreferences:";
const loginItemsPane = `${scheme}com.apple.LoginItems-Settings.extension`;
const settingsPanes: Readonly<Partial<Record<LocalComputerItem, string>>> = {
  [FILE_SYSTEM_SETTINGS]: `${scheme}com.apple.ExtensionsPreferences?extensionPointIdentifier=com.apple.fskit.fsmodule`,
  [BACKGROUND_SETTINGS]: `${loginItemsPane}?BackgroundItems`,
  [NETWORK_VOLUMES]: `${scheme}com.apple.settings.PrivacySecurity.extension?Privacy_FilesAndFolders`,
};

/** Opens the drive in the Finder, or the place in System Settings where the person turns something on. */
export async function openItem(mac: ThisMac, reach: DriveReach, item: LocalComputerItem): Promise<void> {
  if (item === DRIVE) return openDrive(mac);
  if (item === FILE_SYSTEM_SETTINGS) mac.state.reachOnMount = true;
  if (item === NETWORK_VOLUMES) {
    const answer = await reach.ask();
    // Nothing is left to turn on, so no pane opens. No answer is an error, and any other answer
    // leads to the pane.
    if (answer === "allowed") return undefined;
    if (!answer)
      throw new ConnectError("Zumo couldn’t reach the drive. Try again in a moment.", Code.Unavailable);
  }
  const pane = settingsPanes[item];
  // Also catches numbers that the enum doesn't know, as they have no pane.
  if (!pane) throw new ConnectError("Zumo can’t open that.", Code.InvalidArgument);
  // If the exact pane doesn't open, the login items pane is tried. The error below comes only when
  // both fail.
  await open(mac, pane)
    .catch(() => open(mac, loginItemsPane))
    .catch(() => {
      throw new ConnectError("System Settings didn’t open. Open it from the Apple menu.", Code.Unavailable);
    });
  return undefined;
}

async function openDrive(mac: ThisMac): Promise<void> {
  // The home folder may be reached through a link, so its real path is compared. For /Users/maya
  // and the product Zumo, the drive must be at /Users/maya/Zumo.
  const home = await realpath(homedir()).catch(homedir);
  const point = mac.state.drive?.at;
  // The path comes from the daemon's status file. Only the one place where the drive can be is ever opened.
  if (!mounted(mac) || point !== join(home, mac.product)) throw precondition("The drive isn’t mounted.");
  await open(mac, point).catch(() => {
    throw new ConnectError("Finder didn’t open the drive in time. Try again in a moment.", Code.Unavailable);
  });
}

async function open({ run }: ThisMac, address: string): Promise<void> {
  // The limit of ten seconds turns an open command that hangs into a failure that the callers can
  // report.
  await run("/usr/bin/open", [address], { timeoutMs: 10_000 });
}
