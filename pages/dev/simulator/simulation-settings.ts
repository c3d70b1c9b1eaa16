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
  /** The id of a simulated Mac; empty for the real one. */
  readonly mac: string;
}

interface MacScenario {
  readonly id: string;
  readonly title: string;
}

const simulatedMacScenarios = [
  { id: "new", title: "New Mac" },
  { id: "switched-off", title: "Zumo switched off in Allow in the Background" },
  { id: "no-agents", title: "Drive on, no agents signed in" },
  { id: "blocked", title: "~/Zumo already has files" },
  { id: "kept", title: "Drive keeps files that couldn’t upload" },
  { id: "failing", title: "Install fails twice; agents, background and enroll once" },
  { id: "other-account", title: "Enrolled for another account" },
  { id: "disconnected", title: "Disconnected from Zumo" },
] as const satisfies readonly MacScenario[];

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
    mac: simulatedMacScenarios.find(({ id }) => id === mac)?.id ?? "",
    offline: false,
    slow: false,
    failing: false,
    maintenance: false,
    blip: false,
  };
}
