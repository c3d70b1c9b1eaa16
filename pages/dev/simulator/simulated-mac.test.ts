/*
 * Checks the simulated Mac through a real client on its in-memory transport, with fake timers in
 * place of waiting. Each test has watchMac open both streams, makes calls, moves the clock by the
 * waits that the Mac adds up, and compares the latest records seen. Calls that wait on a timer are
 * started without awaiting them first, because they can't settle until the test moves the clock.
 */
import { createClient } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  LocalAgentState as Agent,
  LocalComputerBackground as Background,
  LocalComputerItem,
  LocalComputerService,
  LocalComputerState as State,
  LocalDriveExtension as Extension,
  LocalDriveState as Drive,
  LocalToolboxState,
  LocalToolsState as Tools,
  type LocalComputer,
  type LocalComputerSetup,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { createSimulatedMac } from "./simulated-mac.ts";
import type { SimulatedMacId } from "./simulation-settings.ts";

// Has to run before a Mac is made, whose constructor may already set a timer. The void keeps the
// result from vitest, which takes a returned function for a cleanup.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Follows a simulated Mac, as a page does. */
async function watchMac(id: SimulatedMacId) {
  const mac = createSimulatedMac(id);
  const client = createClient(LocalComputerService, mac.transport);
  const leaving = new AbortController();
  const seen: { computer?: LocalComputer; setup?: LocalComputerSetup; messages: number } = { messages: 0 };
  const follow = async (messages: AsyncIterable<Partial<typeof seen>>): Promise<void> => {
    // A message brings either the computer or the setup; the defaults keep the other half as last
    // seen, and the count covers both streams.
    for await (const { computer = seen.computer, setup = seen.setup } of messages)
      Object.assign(seen, { computer, setup, messages: seen.messages + 1 });
  };
  const { signal } = leaving;
  void follow(client.watchLocalComputer({}, { signal })).catch(() => {});
  void follow(client.watchLocalComputerSetup({}, { signal })).catch(() => {});
  // Moving by zero still lets pending promises run, so the first record of each stream is there
  // before a test goes on.
  await vi.advanceTimersByTimeAsync(0);
  return { mac, client, seen, pass: (ms: number) => vi.advanceTimersByTimeAsync(ms) };
}

test.each<[id: SimulatedMacId, drive: Drive, kept: bigint]>([
  ["new", Drive.MOUNTED, 0n],
  ["blocked", Drive.BLOCKED, 0n],
])("a Mac in the scenario %s connects step by step", async (id, drive, kept) => {
  const { client, seen, pass } = await watchMac(id);
  void client.connectLocalComputer({ workspaceId: "studio" });
  // One millisecond short of the 1200 that enrolling takes, to pin the moment of the change. Then
  // 1500 lead to connected and another 1500 to the drive's final state, 4200 in total.
  await pass(1199);
  expect(seen.computer?.state).toBe(State.NOT_CONNECTED);
  await pass(1);
  expect(seen.computer).toMatchObject({ state: State.CONNECTING, workspaceId: "studio" });
  await pass(1500);
  expect(seen.computer).toMatchObject({
    state: State.CONNECTED,
    background: Background.ON,
    drive: { state: Drive.STARTING },
  });
  await pass(1500);
  expect(seen.computer?.drive).toMatchObject({ state: drive, kept });
});

test("the failing Mac fails as often as it says, and then works", async () => {
  const { mac, client, seen, pass } = await watchMac("failing");
  const attempt = async (call: Promise<unknown>): Promise<string> => {
    // Both handlers are attached before the clock moves, so a rejection is never left unhandled.
    // The 1200 that follow cover the longest wait among these calls, that of connecting.
    const told = call.then(
      () => "fine",
      (error: Error) => error.message,
    );
    await pass(1200);
    return told;
  };
  for (const call of [
    () => client.checkLocalComputerAgents({}),
    () => client.setLocalComputerBackground({ enabled: true }),
  ]) {
    // ConnectError puts its code in front of the message, hence the bracket.
    expect(await attempt(call())).toMatch(/^\[unavailable\] Zumo couldn’t/);
    expect(await attempt(call())).toBe("fine");
  }
  expect(seen.setup).toMatchObject({ extension: Extension.OFF, extensionError: "" });
  mac.turnOnDrive();
  await pass(0);
  expect(seen.setup?.extension).toBe(Extension.ON);

  const ends: Tools[] = [];
  for (let install = 0; install < 3; install++) {
    await client.installLocalComputerTools({});
    // The first press started 5000 ms ago and the install still runs, so the second must not start
    // another. With the 6300 below, an install has 11,300 ms to end.
    await pass(5000);
    // A second press changes nothing.
    await client.installLocalComputerTools({});
    await pass(6300);
    ends.push(seen.setup!.tools!.state);
    if (install > 0) continue;
    // Checked after the first install alone, while its failure is still in the setup: connecting
    // copies that message into the computer's toolbox.
    expect(await attempt(client.connectLocalComputer({}))).toMatch("couldn’t enroll");
    expect(await attempt(client.connectLocalComputer({}))).toBe("fine");
    await pass(1500);
    expect(seen.computer?.toolbox).toMatchObject({
      state: LocalToolboxState.FAILED,
      message: "Couldn’t download numpy 2.4.6: the connection was reset.",
    });
  }
  expect(ends).toEqual([Tools.FAILED, Tools.FAILED, Tools.READY]);
});

test("a file that the drive keeps makes room for the next one when it is removed", async () => {
  const { client, seen, pass } = await watchMac("kept");
  const drive = () => [seen.computer?.drive?.kept, seen.computer?.drive?.keptFiles.map(({ key }) => key)];
  // The count covers four files while the list stops at three; removing one of those lets the
  // fourth, "12.4", move up.
  expect(drive()).toEqual([4n, ["3.1", "7.2", "9.3"]]);
  void client.removeLocalDriveKeptFile({ key: "9.3" });
  // 300 ms until the call answers and 2000 more until the file is gone.
  await pass(2300);
  expect(drive()).toEqual([3n, ["3.1", "7.2", "12.4"]]);
});

test("a Mac that was switched off needs its person, and the second look finds Codex signed in", async () => {
  const { client, seen, pass } = await watchMac("switched-off");
  const codex = async (): Promise<Agent | undefined> => {
    const check = client.checkLocalComputerAgents({});
    await pass(700);
    return (await check).agents[1]?.state;
  };
  // The elements are awaited from left to right, so the first look is over before the second
  // starts.
  expect([await codex(), await codex()]).toEqual([Agent.SIGNED_OUT, Agent.SIGNED_IN]);
  void client.setLocalComputerBackground({ enabled: true });
  await pass(300);
  expect(seen.computer?.background).toBe(Background.NEEDS_APPROVAL);
  void client.openLocalComputerItem({ item: LocalComputerItem.BACKGROUND_SETTINGS });
  // 300 ms for opening the settings, then 3000 until the person has switched Zumo on.
  await pass(3300);
  expect(seen.computer?.background).toBe(Background.ON);
});

test("a stream says nothing while nothing changes", async () => {
  const { seen, pass } = await watchMac("new");
  // One first message from each of the two streams.
  expect(seen.messages).toBe(2);
  await pass(30_000);
  expect(seen.messages).toBe(2);
});
