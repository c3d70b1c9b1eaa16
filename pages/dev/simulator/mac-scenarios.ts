/*
 * Describes simulated Macs as plain data: how each begins, what it answers later and how often its
 * calls fail. Two base scenarios, a fresh Mac and a ready one, are spread into the others, which
 * then name just their differences. Nothing here acts on the data, though the kept files get their
 * times when the module loads.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  LocalAgentState as Agent,
  type LocalComputer,
  LocalComputerBackground as Background,
  LocalComputerState as State,
  LocalDriveExtension as Extension,
  type LocalDriveKeptFile,
  LocalDriveKeptFileSchema,
  LocalToolsState as Tools,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { SimulatedMacId } from "./simulation-settings.ts";

/**
 * Makes each field optional and drops protobuf's two bookkeeping fields. The type parameter hides
 * the built-in Record inside this line.
 */
export type Fields<Record> = Partial<Omit<Record, "$typeName" | "$unknown">>;

/** How a simulated Mac begins, and what happens on it. */
export interface MacScenario {
  /**
   * Only the fields to be set; an empty object sets none.
   */
  readonly computer: Fields<LocalComputer>;
  /** While macOS hasn't said, it says so after a moment. */
  readonly extension: Extension;
  readonly tools: Tools;
  readonly claudeCode: Agent;
  /**
   * The answer at the first look. In "switched-off" it is signed out, and the inherited codexLater
   * then makes it signed in.
   */
  readonly codex: Agent;
  /** What Codex is from the second look on. */
  readonly codexLater: Agent;
  /** What macOS answers when Zumo asks to work in the background. */
  readonly background: Background;
  readonly keptFiles: readonly LocalDriveKeptFile[];
  readonly isDriveBlocked: boolean;
  /** How many calls of each kind fail before one succeeds. */
  readonly failures: Readonly<Record<"tools" | "agents" | "background" | "enroll", number>>;
}

const newMac: MacScenario = {
  computer: {},
  extension: Extension.OFF,
  tools: Tools.MISSING,
  claudeCode: Agent.SIGNED_IN,
  codex: Agent.SIGNED_IN,
  codexLater: Agent.SIGNED_IN,
  background: Background.ON,
  keptFiles: [],
  isDriveBlocked: false,
  failures: { tools: 0, agents: 0, background: 0, enroll: 0 },
};
/**
 * The spread is shallow, so the failure counts and the file list are the same objects as in
 * newMac.
 */
const readyMac: MacScenario = { ...newMac, extension: Extension.ON, tools: Tools.READY };

const dayMs = 86_400_000;

/**
 * The Record type demands an entry for each simulated Mac id. Overrides must follow the spread, or
 * the base would win, and failures is replaced whole, so "failing" lists all four counts.
 */
export const simulatedMacScenarios: Readonly<Record<SimulatedMacId, MacScenario>> = {
  new: newMac,
  "switched-off": { ...readyMac, codex: Agent.SIGNED_OUT, background: Background.NEEDS_APPROVAL },
  "no-agents": {
    ...readyMac,
    claudeCode: Agent.SIGNED_OUT,
    codex: Agent.NOT_INSTALLED,
    codexLater: Agent.NOT_INSTALLED,
  },
  blocked: { ...readyMac, isDriveBlocked: true },
  kept: {
    ...readyMac,
    computer: { state: State.CONNECTED, background: Background.ON, computerId: "simulated-mac" },
    keptFiles: [
      keptFile("3.1", "Brand/Shoot/IMG_2041.HEIC", 3_412_000, 3 * dayMs),
      keptFile("7.2", "Brand/Shoot/IMG_2042.HEIC", 3_188_000, 3 * dayMs),
      keptFile("9.3", "Launch/cut-v4.mov", 1_204_000_000, dayMs),
      keptFile("12.4", "", 18_400, dayMs / 24),
    ],
  },
  failing: {
    ...newMac,
    extension: Extension.UNSPECIFIED,
    codex: Agent.NOT_INSTALLED,
    codexLater: Agent.NOT_INSTALLED,
    failures: { tools: 2, agents: 1, background: 1, enroll: 1 },
  },
  "other-account": { ...readyMac, computer: { state: State.OTHER_ACCOUNT } },
  disconnected: { ...readyMac, computer: { state: State.CONNECTING, disconnected: true } },
};

/**
 * The age counts back from now: 3 * dayMs is three days, dayMs / 24 one hour. BigInt throws on a
 * fraction, so size must be a whole number of bytes.
 */
function keptFile(key: string, path: string, size: number, agoMs: number): LocalDriveKeptFile {
  const keptAt = timestampFromMs(Date.now() - agoMs);
  return create(LocalDriveKeptFileSchema, { key, path, size: BigInt(size), keptAt });
}
