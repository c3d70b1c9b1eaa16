/*
 * Feeds short made-up logs to buildTaskIndex and checks which runs it finds and where it places
 * them. The lines are numbered from 1, so the expected bigints are positions in each list, and a
 * line added or moved shifts them. A sample message has its text as its id, which is why marks and
 * homes are keyed by what the agent says.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, logOf, outcome, person, result } from "./sample-log.ts";
import { buildTaskIndex, type TaskRun } from "./task-index.ts";

/**
 * Has to be 36 lowercase hex digits and hyphens, or no task is found in the answers that name it.
 */
const cup = "11111111-1111-4111-8111-111111111111";

/**
 * The third argument replaces the whole step, so the kind is given again beside the subject.
 */
const start = call("start", StepKind.START_TASK, { step: { kind: StepKind.START_TASK, subject: "Cup" } });
const started = result("start", `{"subagent_id":"${cup}"}`);

function message(id: string, more: object = {}) {
  return call(id, StepKind.MESSAGE_TASK, { arguments: JSON.stringify({ subagent_id: cup, ...more }) });
}

/**
 * The turn here is the task's own, not that of the log line. At 0 seconds the update carries no
 * end time.
 */
function finished(turnId: string, endedAtSeconds = 0, more: object = {}): Line {
  const endedAt = endedAtSeconds ? { endedAt: timestampFromMs(endedAtSeconds * 1000) } : {};
  const value = { subagentId: cup, kind: "finished", status: "done", turnId, result: JSON.stringify(more) };
  return { body: { case: "subagentUpdate", value: { ...value, ...endedAt } } };
}

function runsOf(starts: ReadonlyMap<bigint, readonly TaskRun[]>) {
  return [...starts.values()].flat().map(({ key, turn, ended }) => [key, turn, ended]);
}

test("a task that is told of twice has one run, reported under what the agent says next", () => {
  const awaited = `{"finished":{"${cup}":{"result":{"summary":"Done"},"status":"done","turn_id":"run"}}}`;
  const log = logOf(
    person("Make a cup"),
    agent("On it", [start]),
    started,
    finished("run"),
    agent("", [call("wait", StepKind.AWAIT_TASKS)]),
    result("wait", awaited),
    agent("Here it is"),
  );
  const index = buildTaskIndex(log);
  // Entry 3 opens the run without a turn, and entry 4 names the turn and ends it. Entry 6 tells of
  // the same ended turn, so it adds nothing.
  expect(runsOf(index.starts)).toEqual([[`${cup}:3`, "run", 4n]]);
  expect([...index.reported.keys()]).toEqual([7n]);
  expect(index.titles.get(cup)).toBe("Cup");
  expect(index.homes).toEqual(new Map([["On it", [cup]]]));
  expect([...buildTaskIndex(log.slice(0, 4)).waiting.keys()]).toEqual([4n]);
});

test.each([
  [
    "it had ended before, so the message starts a new run",
    4,
    [
      [`${cup}:3`, "one", 6n],
      ["more", undefined, undefined],
    ],
  ],
  ["nobody knows when it ended", 0, [[`${cup}:3`, "one", 6n]]],
])("a message reaches a task while it works; then it turns out that %s", (_, endedAt, runs) => {
  // The message is sent at second 5. An end at second 4 comes before it, so it opens a run keyed
  // by its call id; with 0 there is nothing to compare, and it stays with the first run.
  const log = logOf(
    agent("", [start]),
    agent("So"),
    started,
    agent("", [message("more")], { at: 5 }),
    result("more"),
    finished("one", endedAt),
  );
  const index = buildTaskIndex(log);
  expect(runsOf(index.starts)).toEqual(runs);
});

test("an act stands under the agent's next words, or the last ones once the turn is over", () => {
  const answer = [
    agent("Thinking", [start]),
    started,
    agent("", [message("tell", { answers: true })]),
    result("tell"),
  ];
  // While the turn is open the agent may still speak, so the act has no place yet.
  expect(buildTaskIndex(logOf(...answer)).marks.size).toBe(0);
  const act = [{ key: "tell", taskId: cup, title: "Cup", act: "answered" }];
  expect(buildTaskIndex(logOf(...answer, agent("Told it"))).marks).toEqual(new Map([["Told it", act]]));
  expect(buildTaskIndex(logOf(...answer, outcome("completed"))).marks).toEqual(new Map([["Thinking", act]]));
});

test("calls that failed tell of nothing", () => {
  const index = buildTaskIndex(
    logOf(agent("", [start]), { ...started, ...result("start", "no", { error: true }) }),
  );
  expect([index.starts.size, index.housed.size]).toEqual([0, 0]);
});

test.each<[string, readonly Line[], readonly bigint[]]>([
  ["stands with the task's first result", [finished("two")], [5n, 5n]],
  ["stays there when the talk goes on", [finished("two"), person("And a bowl?"), agent("Soon")], [5n, 5n]],
  [
    "stays there when the agent was answering something else",
    [person("And a bowl?"), finished("two"), agent("Soon")],
    [5n, 5n],
  ],
  [
    "stands under what the agent says about it",
    [finished("two"), agent("The cup is warmer", [], { turn: "next" })],
    [5n, 10n],
  ],
])("what comes of the person's own message to a task %s", (_, lines, places) => {
  // These fill entries 1 to 8, with the first result told at 5. In the last case entry 10 opens a
  // turn after the end at 9, so the result stands there; in the third, the turn of "Soon" began at
  // 1, before the end at 10, so it goes back to 5.
  const before = [
    ...[agent("On it", [start]), started, finished("one"), outcome("completed"), agent("Here it is")],
    ...[person("Tell me a joke"), agent("No"), outcome("completed")],
  ];
  const { reported } = buildTaskIndex(logOf(...before, ...lines));
  expect([...reported].flatMap(([seq, runs]) => runs.map(() => seq))).toEqual(places);
});
