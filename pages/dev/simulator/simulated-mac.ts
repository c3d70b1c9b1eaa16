/*
 * Plays the desktop service for one Mac in memory, following a scenario that fixes its starting
 * state, its failures and what its steps lead to. Calls wait a little, may fail a set number of
 * times, and then replace one of two records, the computer or its setup. Each replacement wakes
 * the followers, so progress reaches a page through the two watch streams rather than through the
 * answers. Installing and connecting go on after their calls have answered. Pages share a cached
 * Mac through simulatedMacFor, while createSimulatedMac makes a fresh one.
 */
import { create } from "@bufbuild/protobuf";
import {
  Code,
  ConnectError,
  createRouterTransport,
  type HandlerContext,
  type ServiceImpl,
  type Transport,
} from "@connectrpc/connect";
import {
  type ConnectLocalComputerRequest,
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
  LocalDriveSchema,
  LocalDriveState as Drive,
  LocalToolboxSchema,
  LocalToolboxState,
  type LocalTools,
  LocalToolsSchema,
  LocalToolsState as Tools,
  type OpenLocalComputerItemRequest,
  type RemoveLocalDriveKeptFileRequest,
  type SetLocalComputerMenuBarRequest,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { type Fields, type MacScenario, simulatedMacScenarios } from "./mac-scenarios.ts";
import { simulatedToolbox, simulatedToolboxSteps } from "./simulated-toolbox.ts";
import { simulationSettings, type SimulatedMacId } from "./simulation-settings.ts";
import { Wakes } from "./wakes.ts";

const point = "~/Zumo";

/** A Mac that exists only in this page, and answers as the engine would. */
class SimulatedMac implements ServiceImpl<typeof LocalComputerService> {
  /**
   * Passes the instance itself as the implementation. The records are set later, in the
   * constructor, which is early enough because the methods read them when a call comes in.
   */
  readonly transport: Transport = createRouterTransport(({ service }) => service(LocalComputerService, this));
  readonly #scenario: MacScenario;
  readonly #failures: Record<keyof MacScenario["failures"], number>;
  readonly #wakes = new Wakes();
  #codex: Agent;
  #keptFiles: MacScenario["keptFiles"];
  /**
   * Set before the first await of #install, so a second press finds it true at once.
   */
  #isInstalling = false;
  #computer: LocalComputer;
  #setup: LocalComputerSetup;

  constructor(scenario: MacScenario) {
    this.#scenario = scenario;
    // A copy, because #failWithin and the install count these down, and the scenario must serve
    // the next Mac unchanged.
    this.#failures = { ...scenario.failures };
    this.#codex = scenario.codex;
    this.#keptFiles = scenario.keptFiles;
    // #mountedDrive reads #keptFiles, so that field has to be set before. The scenario's own
    // fields come last and win over these defaults.
    this.#computer = create(LocalComputerSchema, {
      state: State.NOT_CONNECTED,
      name: "MacBook Pro",
      background: Background.OFF,
      menuBar: MenuBar.SHOWN,
      ...(this.#keptFiles.length > 0 && { drive: this.#mountedDrive() }),
      ...scenario.computer,
    });
    const { extension } = scenario;
    const isUnchecked = extension === Extension.UNSPECIFIED;
    this.#setup = create(LocalComputerSetupSchema, {
      extension,
      extensionName: "Zumo filesystem",
      extensionError: isUnchecked ? "Zumo couldn’t check this Mac’s drive." : "",
      tools: tools({ state: scenario.tools }),
    });
    // An unchecked drive starts with an error and recovers by itself: after 3 seconds it counts as
    // off and the error is cleared.
    if (isUnchecked)
      setTimeout(() => this.#changeSetup({ extension: Extension.OFF, extensionError: "" }), 3000);
  }

  /**
   * Touches the setup's extension and leaves the computer's drive as it is.
   */
  turnOnDrive(): void {
    this.#changeSetup({ extension: Extension.ON });
  }

  /** What opening an item of System Settings leads to: its person switches Zumo on there. */
  opened(item: LocalComputerItem): void {
    // Judged when the item is opened, not when the timer ends: without a pending approval, opening
    // the settings changes nothing.
    const isAsked = this.#computer.background === Background.NEEDS_APPROVAL;
    if (item === LocalComputerItem.BACKGROUND_SETTINGS && isAsked)
      setTimeout(() => this.#change({ background: Background.ON }), 3000);
  }

  async *watchLocalComputer(_: unknown, { signal }: HandlerContext) {
    // Follows a getter rather than a record, since #change puts a new object in the field.
    for await (const computer of this.#wakes.follow(() => this.#computer, signal)) yield { computer };
  }

  async *watchLocalComputerSetup(_: unknown, { signal }: HandlerContext) {
    for await (const setup of this.#wakes.follow(() => this.#setup, signal)) yield { setup };
  }

  async checkLocalComputerAgents() {
    await wait(700);
    // Fails before the state of Codex is touched, so a failed check doesn't use up the first look.
    this.#failWithin("agents", "Zumo couldn’t check this Mac’s agents.");
    // The first successful check reports the scenario's initial state, later ones codexLater.
    const codex = this.#codex;
    this.#codex = this.#scenario.codexLater;
    return {
      agents: [
        { kind: LocalAgentKind.CLAUDE_CODE, state: this.#scenario.claudeCode, version: "2.1.30" },
        { kind: LocalAgentKind.CODEX, state: codex, version: codex === Agent.NOT_INSTALLED ? "" : "0.71.0" },
      ],
    };
  }

  /**
   * Answers at once, and the steps show up in the setup stream. While an install runs, a further
   * press gets the same answer and starts nothing.
   */
  installLocalComputerTools() {
    if (!this.#isInstalling) void this.#install();
    return {};
  }

  async setLocalComputerBackground() {
    await wait(300);
    this.#failWithin(
      "background",
      "Zumo couldn’t ask macOS to keep it working in the background. Try again.",
    );
    // Changes the background from OFF alone, so asking again can't take back an approval already
    // given.
    if (this.#computer.background === Background.OFF) this.#change({ background: this.#scenario.background });
    return { background: this.#computer.background };
  }

  async openLocalComputerItem({ item }: OpenLocalComputerItemRequest) {
    await wait(300);
    this.opened(item);
    return {};
  }

  async connectLocalComputer({ workspaceId }: ConnectLocalComputerRequest) {
    await wait(1200);
    // Comes before the change, so a Mac that fails to enroll stays in the state it had.
    this.#failWithin("enroll", "Zumo couldn’t enroll this Mac just now. Try again.");
    this.#change({ state: State.CONNECTING, disconnected: false, workspaceId, computerId: "simulated-mac" });
    void this.#finishConnecting();
    return {};
  }

  async removeLocalDriveKeptFile({ key }: RemoveLocalDriveKeptFileRequest) {
    await wait(300);
    // The call answers before the file is gone. Filtering makes a new list, which leaves the
    // scenario's own intact, and the drive is rebuilt to bring the count and the listed files up
    // to date.
    setTimeout(() => {
      this.#keptFiles = this.#keptFiles.filter((file) => file.key !== key);
      this.#change({ drive: this.#mountedDrive() });
    }, 2000);
    return {};
  }

  setLocalComputerMenuBar({ shown }: SetLocalComputerMenuBarRequest) {
    this.#change({ menuBar: shown ? MenuBar.SHOWN : MenuBar.HIDDEN });
    return {};
  }

  /** Makes a new record, since those sent before must stay as they were. */
  #change(fields: Fields<LocalComputer>): void {
    this.#computer = { ...this.#computer, ...fields };
    this.#wakes.wake();
  }

  #changeSetup(fields: Fields<LocalComputerSetup>): void {
    this.#setup = { ...this.#setup, ...fields };
    this.#wakes.wake();
  }

  /**
   * Counts down per kind: with 1 the first call throws and the second passes. Failures of the
   * tools are counted in #runInstallSteps instead, as they arrive in a record and not as an error.
   */
  #failWithin(kind: keyof MacScenario["failures"], message: string): void {
    if (this.#failures[kind] === 0) return;
    this.#failures[kind] -= 1;
    throw new ConnectError(message, Code.Unavailable);
  }

  async #install(): Promise<void> {
    this.#isInstalling = true;
    this.#change({ toolbox: create(LocalToolboxSchema, { state: LocalToolboxState.INSTALLING }) });
    this.#changeSetup({ tools: tools({ state: Tools.INSTALLING, message: "Starting…" }) });
    await wait(800);
    // The result is READY or FAILED, and either way the flag is released and the computer's
    // toolbox cleared; a failure remains readable in the setup's tools.
    this.#changeSetup({ tools: await this.#runInstallSteps() });
    this.#isInstalling = false;
    this.#change({ toolbox: undefined });
  }

  async #runInstallSteps(): Promise<LocalTools> {
    let done = 0;
    for (const [index, { what, bytes, ms }] of simulatedToolboxSteps.entries()) {
      const message = `${what} (step ${index + 1} of ${simulatedToolboxSteps.length})…`;
      const { size: total } = simulatedToolbox;
      // Reports the bytes of the steps before this one, so the first step shows 0; its own are
      // added once its wait is over.
      this.#changeSetup({ tools: tools({ state: Tools.INSTALLING, message, done: BigInt(done), total }) });
      await wait(ms);
      // The index starts at 0, so this is the third step, and it fails after its wait has passed.
      // The count drops by one each time: with 2, two installs fail and the third gets through.
      if (index === 2 && this.#failures.tools > 0) {
        this.#failures.tools -= 1;
        const reason = "Couldn’t download numpy 2.4.6: the connection was reset.";
        return tools({ state: Tools.FAILED, message: reason });
      }
      done += bytes;
    }
    return tools({ state: Tools.READY });
  }

  async #finishConnecting(): Promise<void> {
    await wait(1500);
    // Read after the wait, so an install that ended in the meantime counts with its result.
    const { state, message = "" } = this.#setup.tools ?? {};
    const { background } = this.#computer;
    // A failed install is carried into the toolbox with its message. The background goes from OFF
    // to ON by connecting, but NEEDS_APPROVAL stays, since that is up to the person.
    this.#change({
      toolbox:
        state === Tools.FAILED
          ? create(LocalToolboxSchema, { state: LocalToolboxState.FAILED, message })
          : undefined,
      state: State.CONNECTED,
      drive: create(LocalDriveSchema, { state: Drive.STARTING, point }),
      background: background === Background.OFF ? Background.ON : background,
    });
    await wait(1500);
    this.#change({ drive: this.#scenario.isDriveBlocked ? blockedDrive() : this.#mountedDrive() });
  }

  /**
   * The count covers the whole list, the entries stop at three: four kept files give kept 4 and
   * three entries.
   */
  #mountedDrive() {
    return create(LocalDriveSchema, {
      state: Drive.MOUNTED,
      point,
      kept: BigInt(this.#keptFiles.length),
      keptFiles: this.#keptFiles.slice(0, 3),
    });
  }
}

export function createSimulatedMac(id: SimulatedMacId): SimulatedMac {
  return new SimulatedMac(simulatedMacScenarios[id]);
}

let cached: { readonly id: SimulatedMacId; readonly mac: SimulatedMac } | undefined;

/** A page has one simulated Mac, so that all its screens see the same. */
export function simulatedMacFor(id: SimulatedMacId | ""): SimulatedMac | undefined {
  if (!id) return undefined;
  // There is one slot, so choosing another id drops the Mac before it, and coming back to the
  // first id starts its scenario afresh. An empty id leaves the slot untouched.
  if (cached?.id !== id) cached = { id, mac: createSimulatedMac(id) };
  return cached.mac;
}

/**
 * Goes through the cache to reach the same Mac that the screens watch, and does nothing when the
 * settings name none.
 */
export function turnOnSimulatedDrive(): void {
  simulatedMacFor(simulationSettings().mac)?.turnOnDrive();
}

/**
 * The given fields come after those of the toolbox and win over them.
 */
function tools(fields: Fields<LocalTools>): LocalTools {
  return create(LocalToolsSchema, { ...simulatedToolbox, ...fields });
}

function blockedDrive() {
  const message =
    "~/Zumo already has files in it, so Zumo can't mount its drive there. Move them elsewhere; Zumo tries again every 30 seconds.";
  return create(LocalDriveSchema, { state: Drive.BLOCKED, point, message });
}

/**
 * Built on setTimeout, so fake timers control each pause of the Mac.
 */
function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
