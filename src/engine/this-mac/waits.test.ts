/*
 * Checks how long the manager waits between tries, and how it deals with a hanging daemon and a
 * new connection. Time is scripted, so minutes of waiting pass without real delay and the recorded
 * times come out exact enough to compare. Each test plays the clock, acts on the manager or the
 * pages, and plays on.
 */
import { expect, test } from "vitest";
import { LocalComputerState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { scriptMac } from "./testing/scripted-mac.ts";

test.each([
  {
    what: "a daemon that keeps ending is started again",
    script: { isCrashing: true },
    tried: "daemon start",
    waits: [1, 2, 4, 8, 16, 30, 30],
  },
  {
    what: "a session out of reach is read again",
    script: { failing: ["session read"] },
    tried: "session read",
    waits: [5, 10, 20, 40, 60, 60],
  },
  {
    what: "an enrollment that couldn't be renewed is renewed again",
    script: { failing: ["enrollment"], isConnected: true },
    tried: "enrollment",
    waits: [5, 10, 20, 40, 60, 60],
  },
  {
    what: "the service is asked about a daemon that gets no connection",
    script: {},
    tried: "enrollment",
    waits: [30, 60, 60],
  },
] as const)("$what after $waits seconds", async ({ script, tried, waits }) => {
  const { clock, timesOf } = await scriptMac(script);
  // Ten minutes exceed the longest row, whose waits add up to 195 seconds.
  await clock.play(600_000);
  const times = timesOf(tried);
  // The slice starts at the second try, so times[index] is the one before it: tries at 0, 1, 3 and
  // 7 give waits of 1, 2 and 4.
  expect(times.slice(1, waits.length + 1).map((at, index) => Math.round(at - times[index]!))).toEqual(waits);
});

test("whoever signs in again gets this Mac back, even from a daemon that hangs while it ejects the drive", async () => {
  const { manager, clock, timesOf } = await scriptMac({ isHanging: true });
  await clock.play(1000);
  manager.signedOut();
  await clock.play(60_000);
  // The sign-out comes at second 1, and the hanging daemon is killed 30 seconds later. Another one
  // starts at once, at 31.
  expect([timesOf("daemon start"), timesOf("daemon end")]).toEqual([[0, 31], [31]]);
  manager.resume();
  await clock.play(60_000);
  // Signing in again at second 61 gives the second daemon the same 30 seconds, so it ends at 91
  // and the next one starts.
  expect([timesOf("daemon start"), timesOf("daemon end")]).toEqual([
    [0, 31, 91],
    [31, 91],
  ]);
});

test("connecting a Mac anew whose daemon still works shows at once", async () => {
  const { pages, clock, computer, endOutage } = await scriptMac({
    failing: ["enrollment"],
    isConnected: true,
  });
  await clock.play(1000);
  // The failed renewal shows as an error, but the daemon's status file still reports a connection.
  expect(computer()).toMatchObject({ state: LocalComputerState.CONNECTED, error: "Come back later." });
  endOutage();
  await pages.connectLocalComputer({ workspaceId: "studio" });
  // No time passes, so the error can't have been cleared by a later retry.
  await clock.play(0);
  expect(computer()).toMatchObject({ state: LocalComputerState.CONNECTED, error: "" });
});
