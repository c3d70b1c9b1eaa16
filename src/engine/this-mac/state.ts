import type { ChildProcess, spawn } from "node:child_process";
import type { Client, Transport } from "@connectrpc/connect";
import type { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import type { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { LocalComputerKeep, LocalDriveState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import type { Clock } from "~/packages/engine/clock.ts";
import { alive } from "~/src/shared/alive.ts";
import type { ThisMacSummary } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";
import type { RunTool } from "~/src/shared/tools.ts";
import type { Registration } from "./registration.ts";
import type { Drive, ToolboxStatus, UpdateStatus } from "./status-files.ts";

export interface LocalComputerOptions {
  readonly appId: string;
  readonly product: string;
  /** The daemon's own folder. */
  readonly folder: string;
  /** The daemon program; empty for none. */
  readonly zmd: string;
  readonly logs: string;
  /** The API's origin followed by "/api". An enrollment belongs to the one it was made through. */
  readonly endpoint: string;
  readonly api: Transport;
  readonly log: Log;
  readonly build: string;
  /** The file of what the person chose for this Mac. */
  readonly settings: string;
  readonly platform: string;
  readonly os: string;
  readonly report: (summary: ThisMacSummary) => void;
  /** Only a copy at its install path may register with the operating system. */
  readonly agent?: (change?: boolean) => Promise<string>;
  readonly login?: (change?: boolean) => Promise<string>;
  readonly reach: (folder: string) => Promise<string>;
  readonly run: RunTool;
  /** Starts a program that runs on, such as the daemon. */
  readonly spawn: typeof spawn;
  readonly clock: Clock;
}

export const agentStatuses = ["not-registered", "enabled", "requires-approval", "not-found"] as const;
export type AgentStatus = (typeof agentStatuses)[number];

/** As what this Mac is enrolled, and why it isn't as it should be. Only `enrollment.ts` changes this. */
export interface Enrollment {
  readonly saved: Registration | undefined;
  /** Why the last enrollment or configuration failed, for people. */
  readonly error: string;
  /** Another copy of the app enrolled this Mac since. */
  readonly displaced: boolean;
  /** An admin took this Mac out of its workspace. */
  readonly removed: boolean;
}

/** What is known of this Mac now. Every part of the manager reads it, and changes what is its own. */
export interface MacState extends Enrollment {
  name: string;
  /** This build can run the daemon here; undefined until that was looked up. */
  available: boolean | undefined;
  /** The signed-in person's id, empty for nobody; undefined until the session was read. */
  user: string | undefined;
  /** Moves with every sign-out, so that work begun for one sign-in never lands in the next. */
  session: number;
  enrolling: boolean;
  /** Counts the enrollments that succeeded. */
  enrollments: number;
  /** Why the session or the registration couldn't be read. */
  unread: string;
  /** Why the child stopped. */
  stopped: string;

  /** The daemon while it runs as this process's child. */
  child: ChildProcess | undefined;
  /** The daemon should run. */
  wanted: boolean;
  /** The background agent as the operating system knows it; undefined until it was asked. */
  agent: AgentStatus | undefined;
  /** The agent is enabled, but launchd hasn't loaded it. */
  unloaded: boolean;
  /** The manager stopped the agent itself and leaves it stopped. */
  halted: boolean;
  /** The app installs an update: nothing may start the daemon. */
  updating: boolean;

  status: UpdateStatus | undefined;
  /** When the gateway began to refuse this Mac; 0 for not refused. */
  refusedSince: number;
  drive: Drive | undefined;
  toolbox: ToolboxStatus | undefined;
  /** Whether macOS lets the app open the drive. */
  reached: "allowed" | "declined" | undefined;
  /** macOS is to be asked again as soon as the drive is mounted. */
  reachOnMount: boolean;

  signingOut: SignOutEject | undefined;
  /** What the last eject left for the next sign-in. */
  leftForSignIn: SignOutProgress | undefined;
  /** Connecting elsewhere found work that would be lost. */
  unfinished: boolean;
  keep: LocalComputerKeep;
  kept: KeptWork | undefined;

  menuBar: boolean;
  /** What a command of the menu-bar item is doing, and why the last one failed. */
  doing: string;
  failed: string;
}

export interface SignOutProgress {
  readonly pending: bigint;
  readonly failing: boolean;
  readonly ejecting: boolean;
  readonly kept: boolean;
  readonly storageFull: boolean;
  readonly error: string;
}

export interface SignOutEject {
  /** Absent while the eject waits to be tried again. */
  readonly child: ChildProcess | undefined;
  readonly left: SignOutProgress;
}

export interface KeptWork {
  readonly files: bigint;
  readonly spaces: string[];
  readonly examples: string[];
  /** What the person hands back to let these files go. */
  readonly confirm: string;
}

/** This Mac as the manager's parts share it. */
export interface ThisMac extends LocalComputerOptions {
  readonly state: MacState;
  /** Exists from a sign-out until the daemon starts again, over restarts of the app. */
  readonly signedOutMark: string;
  readonly auth: Client<typeof AuthService>;
  readonly computers: Client<typeof ComputerService>;
  readonly workspaces: Client<typeof WorkspaceService>;
  /** Tells the pages and the menu-bar item that the state changed. */
  readonly publish: () => void;
  /** The same, and the menu-bar item hears even what it knows. */
  readonly publishAnew: () => void;
  /** Settles with the next change of the state, or after this time. */
  readonly changed: (signal: AbortSignal, withinMs: number) => Promise<void>;
  /** Runs what changes the enrollment, the daemon or the agent, one task after another. */
  readonly serial: <Result>(task: () => Promise<Result>) => Promise<Result>;
  /** Settles whether this build can run the daemon here. */
  readonly whenAvailable: () => Promise<boolean>;
  readonly sleep: (milliseconds: number) => Promise<void>;
}

export function firstState(halted: boolean): MacState {
  return {
    name: "",
    available: undefined,
    user: undefined,
    session: 0,
    saved: undefined,
    enrolling: false,
    enrollments: 0,
    error: "",
    unread: "",
    stopped: "",
    displaced: false,
    removed: false,
    child: undefined,
    wanted: false,
    agent: undefined,
    unloaded: false,
    halted,
    updating: false,
    status: undefined,
    refusedSince: 0,
    drive: undefined,
    toolbox: undefined,
    reached: undefined,
    reachOnMount: false,
    signingOut: undefined,
    leftForSignIn: undefined,
    unfinished: false,
    keep: LocalComputerKeep.UNSPECIFIED,
    kept: undefined,
    menuBar: true,
    doing: "",
    failed: "",
  };
}

const refusedForMs = 60_000;

/** The record is the signed-in person's own, made through this API. */
export function mine({ endpoint, state }: ThisMac, record: Registration | undefined): record is Registration {
  return record !== undefined && record.endpoint === endpoint && record.userID === state.user;
}

/** The daemon runs under launchd, not as a child. */
export function background({ state }: ThisMac): boolean {
  return state.agent === "enabled" && !state.unloaded;
}

/** The daemon holds a connection that the gateway welcomed. */
export function connected(mac: ThisMac): boolean {
  const { status, child } = mac.state;
  if (!status || status.generation <= 0) return false;
  return child ? status.pid === child.pid : background(mac) && alive(status.pid);
}

/** The gateway has turned this Mac away for a while, as when its set-up there was lost. */
export function disconnected(mac: ThisMac): boolean {
  const { refusedSince, displaced, removed } = mac.state;
  const isRefused = refusedSince > 0 && mac.clock.now() - refusedSince > refusedForMs;
  return isRefused && !connected(mac) && !displaced && !removed;
}

/** Somebody else's enrollment, which the gateway no longer takes, is still on this Mac. */
export function orphaned(mac: ThisMac): boolean {
  return !!mac.state.saved && !mine(mac, mac.state.saved) && disconnected(mac);
}

export function mounted({ state }: ThisMac): boolean {
  return state.drive?.drive.state === LocalDriveState.MOUNTED;
}

/** The pid of the background agent's daemon while it runs. */
export function agentPid(mac: ThisMac): number | undefined {
  const pid = mac.state.status?.pid;
  return pid !== undefined && background(mac) && alive(pid) ? pid : undefined;
}
