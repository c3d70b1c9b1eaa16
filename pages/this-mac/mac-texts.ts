import { ConnectError } from "@connectrpc/connect";
import {
  type LocalComputer,
  LocalComputerState,
  type LocalDrive,
  LocalDriveState,
  type LocalTools,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { errorMessage, isPresentableMessage } from "~/pages/api/errors.ts";

/** Why connecting failed. What the engine wrote for people may come without a code that says so. */
export function connectErrorText(error: unknown, mac: Pick<LocalComputer, "error"> | undefined): string {
  const isTold =
    error instanceof ConnectError && error.rawMessage === mac?.error && isPresentableMessage(mac.error);
  return isTold ? error.rawMessage : errorMessage(error);
}

/** Why this Mac can't run anything; empty when it can. */
export function macUnsupportedText(state: LocalComputer["state"] | undefined): string {
  if (state === LocalComputerState.UNAVAILABLE) return "This build of Zumo can’t work on this Mac.";
  if (state === LocalComputerState.UNSUPPORTED_OS)
    return "Zumo works on this Mac from macOS 26.6. Until then, cloud computers run your tasks.";
  return "";
}

/** The person can turn the drive on in System Settings. */
export function driveNeedsEnable({ state }: Pick<LocalDrive, "state">): boolean {
  return state === LocalDriveState.NEEDS_ENABLE || state === LocalDriveState.EXTENSION_MISSING;
}

export function driveOffText(drive: Pick<LocalDrive, "state" | "message">): string {
  if (driveNeedsEnable(drive)) return "The Zumo drive is off.";
  return isPresentableMessage(drive.message) ? drive.message : "The Zumo drive isn’t on.";
}

/** Undefined while nobody knows how far the install is. */
export function toolsInstallPercent(
  tools: Pick<LocalTools, "state" | "done" | "total"> | undefined,
): number | undefined {
  if (tools?.state !== LocalToolsState.INSTALLING || !tools.done || !tools.total) return undefined;
  return Math.round((Number(tools.done) / Number(tools.total)) * 100);
}

export function formatMegabytes(bytes: bigint): string {
  return `${Math.round(Number(bytes) / 1_000_000)} MB`;
}

export function fileCountText(count: bigint): string {
  return `${count} ${count === 1n ? "file" : "files"}`;
}

export function splitFilePath(path: string): { readonly name: string; readonly folder: string } {
  const slash = path.lastIndexOf("/");
  return {
    name: path.slice(slash + 1) || "A file without a name",
    folder: path.slice(0, Math.max(slash, 0)),
  };
}
