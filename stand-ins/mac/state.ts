import { homedir } from "node:os";
import { join } from "node:path";
import { readJson, writeJson } from "./json-file.ts";

/** What macOS itself knows besides the files: kept in one file, so that tools run as programs share it. */
interface MacState {
  /** Bundles in the app registry. */
  readonly listed: readonly { readonly path: string; readonly identifier: string }[];
  /** Extensions in the extension registry. */
  readonly extensions: readonly { readonly id: string; readonly uuid: string; readonly path: string }[];
  readonly images: readonly DiskImage[];
  /** Lines that the mount table shows besides the disk images'. */
  readonly mounts: readonly string[];
  /** Folders and panes of System Settings that were opened. */
  readonly opened: readonly string[];
  /** The drive's extension, as System Settings has it. */
  readonly extension: "on" | "off" | "missing";
  /** Nobody turns on what System Settings was opened for. */
  readonly isAway: boolean;
  /** Something has files on the drive open. */
  readonly isDriveInUse: boolean;
  /** A task runs on this Mac. */
  readonly isWorking: boolean;
  /** The daemon hangs. */
  readonly isHanging: boolean;
  /** Changes on the drive wait instead of uploading. */
  readonly isUploadHeld: boolean;
  /** launchd doesn't know the agents that are registered. */
  readonly isUnloaded: boolean;
  /** The processes of background agents, by their labels. */
  readonly agentPids: Readonly<Record<string, number>>;
  /** The coding agents on this Mac, as the daemon names them. */
  readonly codingAgents: readonly {
    readonly kind: string;
    readonly state: string;
    readonly version?: string;
  }[];
}

export interface DiskImage {
  readonly file: string;
  readonly disk: string;
  readonly point: string;
  readonly writable: boolean;
}

const empty: MacState = {
  listed: [],
  extensions: [],
  images: [],
  mounts: [],
  opened: [],
  extension: "off",
  isAway: false,
  isDriveInUse: false,
  isWorking: false,
  isHanging: false,
  isUploadHeld: false,
  isUnloaded: false,
  agentPids: {},
  codingAgents: [
    { kind: "claude-code", state: "signed-in", version: "2.1.14" },
    { kind: "codex", state: "not-installed" },
  ],
};

/** The folder that keeps what this Mac knows. */
export function macFolder(): string {
  return process.env["STAND_IN_MAC"] ?? join(homedir(), ".stand-in-mac");
}

export function readMac(folder: string): MacState {
  return { ...empty, ...(readJson(stateFile(folder)) as Partial<MacState> | undefined) };
}

export function changeMac(folder: string, change: (state: MacState) => Partial<MacState>): void {
  const state = readMac(folder);
  writeJson(stateFile(folder), { ...state, ...change(state) });
}

function stateFile(folder: string): string {
  return join(folder, "mac.json");
}
