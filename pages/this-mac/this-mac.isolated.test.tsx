// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, fireEvent, render, screen, waitFor, within } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import {
  LocalAgentKind,
  LocalAgentState,
  LocalComputerBackground,
  LocalComputerItem,
  LocalComputerKeep,
  LocalComputerState,
  LocalDriveExtension,
  LocalDriveNetworkVolumes,
  LocalDriveState,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { useThisMacStream } from "~/pages/base/this-mac-stream.ts";
import { ThisMacCard } from "./card/this-mac-card.tsx";
import { DriveStrip } from "./drive-strip.tsx";
import { simulatedMac, type SimulatedMac } from "./testing/simulated-mac.ts";

vi.mock("./has-this-mac.ts", () => ({ useHasThisMac: () => true }));
/**
 * Vitest moves vi.mock calls above the imports, so what their factories refer to has to be hoisted
 * too. The transport below looks up current on each call, which lets each test bring its own Mac.
 */
const engine = vi.hoisted(() => ({ current: undefined as SimulatedMac | undefined }));
vi.mock("~/pages/api/app-transport.ts", () => ({
  appTransport: {
    unary: (...call: Parameters<SimulatedMac["transport"]["unary"]>) =>
      engine.current!.transport.unary(...call),
    stream: (...call: Parameters<SimulatedMac["transport"]["stream"]>) =>
      engine.current!.transport.stream(...call),
  },
}));

const { CLAUDE_CODE, CODEX } = LocalAgentKind;
/**
 * Drive extension on and tools in place: with this, neither of the first two steps has anything
 * left to do.
 */
const ready = { extension: LocalDriveExtension.ON, tools: { state: LocalToolsState.READY } };

function showMac(...state: Parameters<SimulatedMac["change"]>): SimulatedMac {
  return show(<Card />, ...state);
}

/**
 * The simulated Mac has to be in place and have its state before the render, because the view may
 * open its streams as soon as it mounts.
 */
function show(view: ReactNode, ...state: Parameters<SimulatedMac["change"]>): SimulatedMac {
  const mac = simulatedMac();
  engine.current = mac;
  mac.change(...state);
  render(view, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  });
  return mac;
}

function Card() {
  const { mac, streamError } = useThisMacStream(true);
  return <ThisMacCard mac={mac} streamError={streamError} computer={undefined} />;
}

/** Whatever runs already takes no press. */
const press = async (name: string) =>
  fireEvent.click(await screen.findByRole("button", { name, busy: false }));
const step = (name: string) => screen.findByRole("dialog", { name });

// Walks through all five steps. Some are left by a press, others move on by themselves once the
// simulated Mac reports that they are done.
test("a new Mac is led from its drive to its enrollment", async () => {
  const mac = showMac(
    { state: LocalComputerState.NOT_CONNECTED, name: "Studio Mac" },
    { extension: LocalDriveExtension.OFF, tools: { state: LocalToolsState.MISSING, size: 84_400_000n } },
  );
  // Assigning this after the render is early enough, since the agents are first asked for on their
  // own step.
  mac.agents = [
    { kind: CLAUDE_CODE, state: LocalAgentState.SIGNED_IN },
    { kind: CODEX, state: LocalAgentState.INSTALLED },
  ];
  // This answer is what brings up the background step; with the default, ON, the flow would go
  // from the agents to the last step.
  mac.backgroundAnswer = LocalComputerBackground.NEEDS_APPROVAL;
  await press("Enroll this computer");

  await step("Turn on the Zumo drive");
  await press("Open System Settings…");
  await screen.findByText("Waiting for you to turn on Zumo filesystem in System Settings…");
  expect(mac.asked.opened).toEqual([LocalComputerItem.FILE_SYSTEM_SETTINGS]);
  // Nobody presses anything here: the news alone satisfies the step, its text shows for the 700 ms
  // wait, and the tools step follows.
  act(() => mac.change({}, { extension: LocalDriveExtension.ON }));
  await screen.findByText("Zumo filesystem is on.");

  await step("Install Zumo’s tools");
  await screen.findByText(/About 84 MB\./);
  await press("Install");
  // The total counts here and no longer the size from before: 21,000,000 of 84,000,000 bytes read
  // as "21 MB of 84 MB", while the 84,400,000 above were rounded to "About 84 MB".
  const tools = { state: LocalToolsState.INSTALLING, done: 21_000_000n, total: 84_000_000n };
  act(() => mac.change({}, { tools }));
  await screen.findByText("21 MB of 84 MB");
  // The tools are still installing, and the flow lets the person go on all the same.
  await press("Continue");

  await step("Choose your agents");
  // Agents start out chosen, so this click turns Codex off, and it is the one kind in declined
  // below.
  fireEvent.click(await screen.findByRole("checkbox", { name: "Codex" }));
  await press("Continue");
  await step("Let Zumo work in the background");
  // Plays the approval in System Settings. The step then moves on without a press.
  act(() => mac.change({ background: LocalComputerBackground.ON }));

  const last = await step("Enroll this Mac");
  expect(last.textContent).toContain(
    "Studio Mac joins Tidewater Studio, where Zumo can run your tasks on it.",
  );
  fireEvent.click(within(last).getByRole("button", { name: "Enroll this Mac" }));
  await waitFor(() => expect(mac.asked.connections).toHaveLength(1));
  // This Mac has no workspace of its own yet, so "studio" comes from the active workspace of the
  // simulated session.
  expect(mac.asked.connections[0]).toMatchObject({
    workspaceId: "studio",
    replace: false,
    agents: { declined: [CODEX] },
  });
  // Both parts are needed: a connected Mac counts as finished only when its drive is mounted too.
  act(() => mac.change({ state: LocalComputerState.CONNECTED, drive: { state: LocalDriveState.MOUNTED } }));
  await screen.findByText("Studio Mac is ready.");
  await press("Done");
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
});

// Covers the short way through the flow, and a step that was done and comes undone while a later
// one is on screen.
test("a Mac without agents goes straight on, and one whose drive is off again can't enroll", async () => {
  const mac = showMac({ state: LocalComputerState.NOT_CONNECTED }, ready);
  // An agent that is signed out is filtered from the answer, so the list is empty and the agents
  // step passes on at once. The default background answer, ON, then skips the background step as
  // well.
  mac.agents = [{ kind: CODEX, state: LocalAgentState.SIGNED_OUT }];
  await press("Enroll this computer");
  const last = await step("Enroll this Mac");
  // Back would lead to the agents step, which has nothing to choose.
  expect(within(last).queryByRole("button", { name: "Back" })).toBeNull();
  expect(last.textContent).toContain("Step 3 of 3");
  // As after a double click on the step before.
  fireEvent.click(within(last).getByRole("button", { name: "Enroll this Mac" }), { detail: 2 });

  // The drive was on when the flow started, so its step was never shown; now the last step has to
  // offer the way to it.
  act(() => mac.change({}, { extension: LocalDriveExtension.OFF }));
  fireEvent.click(await within(last).findByRole("button", { name: "Show me" }));
  await step("Turn on the Zumo drive");
  // Neither the click with a detail of 2 nor anything after it may have sent a request to connect.
  expect(mac.asked.connections).toEqual([]);
});

// The Mac belongs to "press" in Harbor Press while the session is in Tidewater Studio, so
// connecting here means replacing a connection whose drive still holds files.
test("files that only this Mac has go only as the person confirmed them", async () => {
  const mac = showMac({
    state: LocalComputerState.CONNECTED,
    workspaceId: "press",
    unfinished: true,
    keep: LocalComputerKeep.FILES,
    kept: { files: 2n, spaces: ["Atlas", "Covers"], examples: ["Atlas/map.psd"], confirm: "these two" },
  });
  await screen.findByText("In Harbor Press");
  await screen.findByText(/^This Mac’s drive has 2 files for Harbor Press that only this Mac has/);
  await press("Connect this Mac to Tidewater Studio");
  // The simulation only notes the request and leaves the kept files as they are, so the page still
  // offers to remove them.
  await waitFor(() => expect(mac.asked.connections).toHaveLength(1));
  await press("Remove anyway…");
  const question = await screen.findByRole("dialog", { name: "Remove 2 files?" });
  expect(question.textContent).toContain("that only this Mac has, in Atlas, Covers.");
  fireEvent.click(within(question).getByRole("button", { name: "Remove and connect" }));
  await waitFor(() => expect(mac.asked.connections).toHaveLength(2));
  // The first request confirms nothing. Only the second carries the confirm text that came with
  // the kept files, so the consent is tied to the files the person was shown.
  expect(mac.asked.connections.map(({ replace, discardKept }) => [replace, discardKept])).toEqual([
    [true, ""],
    [true, "these two"],
  ]);
});

test("every page tells how to let the app read a drive that macOS keeps from it", async () => {
  const { UNDECIDED, DECLINED } = LocalDriveNetworkVolumes;
  // The storage is full as well, and the text about access must still come up.
  const drive = { state: LocalDriveState.MOUNTED, storageFull: true };
  const mac = show(<DriveStrip />, { drive: { ...drive, networkVolumes: UNDECIDED } });
  await screen.findByText(/^Changes from your other devices can’t show on the Zumo drive/);
  await press("Allow access…");
  // The drive is spread in again because change replaces it whole; networkVolumes alone would lose
  // its mounted state.
  act(() => mac.change({ drive: { ...drive, networkVolumes: DECLINED } }));
  await press("Open System Settings…");
  const { NETWORK_VOLUMES } = LocalComputerItem;
  // The button is named differently before and after the refusal, but both presses open the same
  // item.
  await waitFor(() => expect(mac.asked.opened).toEqual([NETWORK_VOLUMES, NETWORK_VOLUMES]));
});
