/*
 * Checks how callStandings judges three calls made in one message, under different answers, turn
 * states and lists of calls known to run. A table row gives the log, the turn in a few words, the
 * running call ids and the expected standings, which are compared as one string in call order. A
 * separate test covers a call whose turn is no longer the newest.
 */
import { expect, test } from "vitest";
import { CommandRunState } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { callStandings } from "./call-standing.ts";
import { agent, call, type Line, logOf, result } from "./sample-log.ts";

const calls = agent("", [call("a"), call("b"), call("c")]);

/**
 * The result belongs to `callId`, but its process may have the id of an earlier call: with "b" and
 * "a", b's answer settles how a ended.
 */
function process(callId: string, id: string, state: CommandRunState, exitCode = 0): Line {
  return { body: { case: "toolResult", value: { callId, process: { id, state, exitCode } } } };
}

test.each<[string, readonly Line[], string, readonly string[], string]>([
  ["made together", [calls], "running", [], "running waiting waiting"],
  ["of which the second began, too", [calls], "running", ["a", "b"], "running running waiting"],
  ["of which the first is over", [calls, result("a")], "running", [], "done running waiting"],
  ["that wait to be allowed", [calls], "waiting on approval", [], "waiting waiting waiting"],
  ["that the turn waits for", [calls], "waiting on command", ["a"], "running waiting waiting"],
  ["that were stopped", [calls, result("a")], "terminal", ["b"], "done unfinished unfinished"],
  [
    "that failed, or whose answer was lost",
    [
      calls,
      result("a", "No", { error: true }),
      result("b", '{"result_unavailable":true}', { error: true }),
      process("c", "c", CommandRunState.COMPLETED, 2),
    ],
    "running",
    [],
    "failed unfinished failed",
  ],
  [
    "whose process goes on behind them",
    [calls, process("a", "a", CommandRunState.RUNNING), process("b", "b", CommandRunState.RUNNING)],
    "running",
    ["c"],
    "running running running",
  ],
  [
    "of which a later one tells how the first ended",
    [calls, process("a", "a", CommandRunState.RUNNING), process("b", "a", CommandRunState.FAILED)],
    "terminal",
    [],
    "failed done unfinished",
  ],
])("calls %s", (_, lines, turn, running, standings) => {
  // "waiting on approval" gives state "waiting" and waitingOn "approval", with the middle word
  // skipped; "running" alone leaves waitingOn empty.
  const [state = "", , waitingOn = ""] = turn.split(" ");
  const told = callStandings(
    logOf(...lines),
    { id: "t", state, waitingOn },
    running.map((callId) => ({ callId })),
  );
  expect([...told.values()].join(" ")).toBe(standings);
});

test("a call that an earlier turn left behind doesn’t go on with the next", () => {
  // The calls carry another turn id than "next", so a running turn doesn't make them live, and
  // without an answer they count as left behind.
  const next = { id: "next", state: "running", waitingOn: "" };
  expect(callStandings(logOf(calls), next, []).get("a")).toBe("unfinished");
});
