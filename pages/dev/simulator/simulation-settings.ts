import { localKeys } from "~/pages/base/storage-keys.ts";
import { readStored } from "~/pages/base/storage.ts";
import { listUiStates } from "./ui-states.ts";

/** What this page plays instead of the service. */
interface SimulationSettings {
  /** The id of a catalogued state; empty when the page runs for real. */
  readonly state: string;
  readonly offline: boolean;
  readonly slow: boolean;
  readonly failing: boolean;
  readonly maintenance: boolean;
  readonly blip: boolean;
  /** Empty for the real one. */
  readonly mac: SimulatedMacId | "";
}

/** The Macs that can be played; mac-scenarios.ts says how each begins. */
const simulatedMacs = [
  "new",
  "switched-off", // in Allow in the Background
  "no-agents", // signed in; the drive is on
  "blocked", // as ~/Zumo has files already
  "kept", // files that couldn’t upload
  "failing", // twice at the install; once at the agents, in the background and at enrolling
  "other-account",
  "disconnected",
] as const;

export type SimulatedMacId = (typeof simulatedMacs)[number];

/** Read as the page starts: the router may change the address before anybody asks. */
const searchedState =
  typeof location === "undefined" ? "" : (new URLSearchParams(location.search).get("simulate") ?? "");

let settings: SimulationSettings | undefined;

/** The same record for as long as the page lives. */
export function simulationSettings(): SimulationSettings {
  return (settings ??= readSettings());
}

function readSettings(): SimulationSettings {
  const state = searchedState || readStored("local", localKeys.debugState);
  const mac = readStored("local", localKeys.debugMac);
  return {
    state: listUiStates().find(({ id }) => id === state)?.id ?? "",
    mac: simulatedMacs.find((id) => id === mac) ?? "",
    offline: false,
    slow: false,
    failing: false,
    maintenance: false,
    blip: false,
  };
}
