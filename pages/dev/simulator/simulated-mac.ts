import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createRouterTransport, type Transport } from "@connectrpc/connect";
import {
  LocalAgentKind,
  LocalAgentState as Agent,
  type LocalComputer,
  LocalComputerBackground as Background,
  LocalComputerItem,
  LocalComputerMenuBar as MenuBar,
  LocalComputerSchema,
  LocalComputerService,
  type LocalComputerSetup,
  LocalComputerSetupSchema,
  LocalComputerState as State,
  LocalDriveExtension as Extension,
  type LocalDriveKeptFile,
  LocalDriveKeptFileSchema,
  LocalDriveSchema,
  LocalDriveState as Drive,
  LocalToolboxSchema,
  LocalToolboxState,
  type LocalTools,
  LocalToolsSchema,
  LocalToolsState as Tools,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { simulationSettings } from "./simulation-settings.ts";
import { simulatedToolbox, simulatedToolboxSteps } from "./simulated-toolbox.ts";
import { Wakes } from "./wakes.ts";

/** A Mac that exists only in this page, and answers as the engine would. */
export interface SimulatedMac {
  readonly transport: Transport;
  /** What opening an item of System Settings leads to. */
  readonly opened: (item: LocalComputerItem) => void;
  readonly turnOnDrive: () => void;
}

type Fields<Record> = Partial<Omit<Record, "$typeName" | "$unknown">>;

interface Start {
  readonly computer?: Fields<LocalComputer>;
  readonly setup?: Fields<LocalComputerSetup>;
  readonly tools?: Tools;
  readonly claudeCode?: Agent;
  readonly codex?: Agent;
  /** How many calls of each kind fail before one succeeds. */
  readonly failures?: {
    readonly tools: number;
    readonly agents: number;
    readonly background: number;
    readonly enroll: number;
  };
}

const dayMs = 86_400_000;
const point = "~/Zumo";

const keptFile = (key: string, path: string, size: number, agoMs: number): LocalDriveKeptFile =>
  create(LocalDriveKeptFileSchema, {
    key,
    path,
    size: BigInt(size),
    keptAt: timestampFromMs(Date.now() - agoMs),
  });

const simulatedKeptFiles: readonly LocalDriveKeptFile[] = [
  keptFile("3.1", "Brand/Shoot/IMG_2041.HEIC", 3_412_000, 3 * dayMs),
  keptFile("7.2", "Brand/Shoot/IMG_2042.HEIC", 3_188_000, 3 * dayMs),
  keptFile("9.3", "Launch/cut-v4.mov", 1_204_000_000, dayMs),
  keptFile("12.4", "", 18_400, dayMs / 24),
];

const ready: Start = { setup: { extension: Extension.ON }, tools: Tools.READY };

const starts: Readonly<Record<string, Start>> = {
  "switched-off": { ...ready, codex: Agent.SIGNED_OUT },
  "no-agents": { ...ready, claudeCode: Agent.SIGNED_OUT, codex: Agent.NOT_INSTALLED },
  blocked: ready,
  kept: {
    ...ready,
    computer: { state: State.CONNECTED, background: Background.ON, computerId: "simulated-mac" },
  },
  failing: {
    setup: { extension: Extension.UNSPECIFIED, extensionError: "Zumo couldn’t check this Mac’s drive." },
    codex: Agent.NOT_INSTALLED,
    failures: { tools: 2, agents: 1, background: 1, enroll: 1 },
  },
  "other-account": { ...ready, computer: { state: State.OTHER_ACCOUNT } },
  disconnected: { ...ready, computer: { state: State.CONNECTING, disconnected: true } },
};

export function createSimulatedMac(scenario: string): SimulatedMac {
  const start = starts[scenario] ?? {};
  const failures = { tools: 0, agents: 0, background: 0, enroll: 0, ...start.failures };
  const agents = { claudeCode: start.claudeCode ?? Agent.SIGNED_IN, codex: start.codex ?? Agent.SIGNED_IN };
  const wakes = new Wakes();
  let keptFiles = scenario === "kept" ? simulatedKeptFiles : [];
  let isInstalling = false;
  let computer = create(LocalComputerSchema, {
    state: State.NOT_CONNECTED,
    name: "MacBook Pro",
    background: Background.OFF,
    menuBar: MenuBar.SHOWN,
    ...(scenario === "kept" && { drive: mountedDrive() }),
    ...start.computer,
  });
  let setup = create(LocalComputerSetupSchema, {
    extension: Extension.OFF,
    extensionName: "Zumo filesystem",
    tools: tools({ state: start.tools ?? Tools.MISSING }),
    ...start.setup,
  });
  if (scenario === "failing")
    setTimeout(() => change({}, { extension: Extension.OFF, extensionError: "" }), 3000);

  const opened = (item: LocalComputerItem): void => {
    if (item !== LocalComputerItem.BACKGROUND_SETTINGS) return;
    if (computer.background !== Background.NEEDS_APPROVAL) return;
    setTimeout(() => change({ background: Background.ON }), 3000);
  };

  return {
    opened,
    turnOnDrive: () => change({}, { extension: Extension.ON }),
    transport: createRouterTransport(({ service }) =>
      service(LocalComputerService, {
        async *watchLocalComputer(_, { signal }) {
          for await (const found of wakes.follow(() => computer, signal)) yield { computer: found };
        },
        async *watchLocalComputerSetup(_, { signal }) {
          for await (const found of wakes.follow(() => setup, signal)) yield { setup: found };
        },
        async checkLocalComputerAgents() {
          await wait(700);
          failWithin("agents", "Zumo couldn’t check this Mac’s agents.");
          const { claudeCode, codex } = agents;
          if (scenario === "switched-off") agents.codex = Agent.SIGNED_IN;
          return {
            agents: [
              { kind: LocalAgentKind.CLAUDE_CODE, state: claudeCode, version: "2.1.30" },
              {
                kind: LocalAgentKind.CODEX,
                state: codex,
                version: codex === Agent.NOT_INSTALLED ? "" : "0.71.0",
              },
            ],
          };
        },
        installLocalComputerTools() {
          if (!isInstalling) void install();
          return {};
        },
        async setLocalComputerBackground() {
          await wait(300);
          failWithin(
            "background",
            "Zumo couldn’t ask macOS to keep it working in the background. Try again.",
          );
          if (computer.background === Background.OFF)
            change({ background: scenario === "switched-off" ? Background.NEEDS_APPROVAL : Background.ON });
          return { background: computer.background };
        },
        async openLocalComputerItem({ item }) {
          await wait(300);
          opened(item);
          return {};
        },
        async connectLocalComputer({ workspaceId }) {
          await wait(1200);
          failWithin("enroll", "Zumo couldn’t enroll this Mac just now. Try again.");
          change({ state: State.CONNECTING, disconnected: false, workspaceId, computerId: "simulated-mac" });
          void finishConnecting();
          return {};
        },
        async removeLocalDriveKeptFile({ key }) {
          await wait(300);
          setTimeout(() => {
            keptFiles = keptFiles.filter((file) => file.key !== key);
            change({ drive: mountedDrive() });
          }, 2000);
          return {};
        },
        setLocalComputerMenuBar({ shown }) {
          change({ menuBar: shown ? MenuBar.SHOWN : MenuBar.HIDDEN });
          return {};
        },
      }),
    ),
  };

  /** Makes new records, since those sent before must stay as they were. */
  function change(computerFields: Fields<LocalComputer>, setupFields: Fields<LocalComputerSetup> = {}): void {
    if (Object.keys(computerFields).length > 0) computer = { ...computer, ...computerFields };
    if (Object.keys(setupFields).length > 0) setup = { ...setup, ...setupFields };
    wakes.wake();
  }

  function failWithin(kind: "agents" | "background" | "enroll", message: string): void {
    if (failures[kind] === 0) return;
    failures[kind] -= 1;
    throw new ConnectError(message, Code.Unavailable);
  }

  async function install(): Promise<void> {
    isInstalling = true;
    change(
      { toolbox: create(LocalToolboxSchema, { state: LocalToolboxState.INSTALLING }) },
      { tools: tools({ state: Tools.INSTALLING, message: "Starting…" }) },
    );
    await wait(800);
    change({}, { tools: await runSteps() });
    isInstalling = false;
    change({ toolbox: undefined });
  }

  async function runSteps() {
    let done = 0;
    for (const [index, { what, bytes, ms }] of simulatedToolboxSteps.entries()) {
      const message = `${what} (step ${index + 1} of ${simulatedToolboxSteps.length})…`;
      const { size: total } = simulatedToolbox;
      change({}, { tools: tools({ state: Tools.INSTALLING, message, done: BigInt(done), total }) });
      await wait(ms);
      if (index === 2 && failures.tools > 0) {
        failures.tools -= 1;
        const reason = "Couldn’t download numpy 2.4.6: the connection was reset.";
        return tools({ state: Tools.FAILED, message: reason });
      }
      done += bytes;
    }
    return tools({ state: Tools.READY });
  }

  async function finishConnecting(): Promise<void> {
    await wait(1500);
    const { state, message = "" } = setup.tools ?? {};
    change({
      toolbox:
        state === Tools.FAILED
          ? create(LocalToolboxSchema, { state: LocalToolboxState.FAILED, message })
          : undefined,
      state: State.CONNECTED,
      drive: create(LocalDriveSchema, { state: Drive.STARTING, point }),
      background: computer.background === Background.OFF ? Background.ON : computer.background,
    });
    await wait(1500);
    change({ drive: scenario === "blocked" ? blockedDrive() : mountedDrive() });
  }

  function mountedDrive() {
    return create(LocalDriveSchema, {
      state: Drive.MOUNTED,
      point,
      kept: BigInt(keptFiles.length),
      keptFiles: keptFiles.slice(0, 3),
    });
  }
}

let cached: (SimulatedMac & { readonly scenario: string }) | undefined;

/** A page has one simulated Mac, so that all its screens see the same. */
export function simulatedMacFor(scenario: string): SimulatedMac | undefined {
  if (!scenario) return undefined;
  if (cached?.scenario !== scenario) cached = { ...createSimulatedMac(scenario), scenario };
  return cached;
}

export function turnOnSimulatedDrive(): void {
  simulatedMacFor(simulationSettings().mac)?.turnOnDrive();
}

function tools(fields: Fields<LocalTools>) {
  return create(LocalToolsSchema, { ...simulatedToolbox, ...fields });
}

function blockedDrive() {
  const message =
    "~/Zumo already has files in it, so Zumo can't mount its drive there. Move them elsewhere; Zumo tries again every 30 seconds.";
  return create(LocalDriveSchema, { state: Drive.BLOCKED, point, message });
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
