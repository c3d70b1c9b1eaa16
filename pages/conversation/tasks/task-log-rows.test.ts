import { expect, test } from "vitest";
import {
  CommandRunState,
  FinishEnd,
  StepKind,
  WorkState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, logOf, outcome, person, result } from "~/pages/threads/log/sample-log.ts";
import { outcomeWords } from "./outcome-line.tsx";
import { readTaskLog, type TaskLogRow } from "./task-log-rows.ts";

const brief: Line = {
  body: { case: "message", value: { messageId: "b", role: "parent", text: "# Cup\n\nDraw it" } },
};

function ended(callId: string, state: CommandRunState): Line {
  return { body: { case: "toolResult", value: { callId, process: { id: callId, state } } } };
}

function told(rows: readonly TaskLogRow[]): readonly unknown[] {
  return rows.map((row) =>
    row.kind === "steps" ? row.steps.map(({ shown, label }) => `${shown.as} ${label}`) : row.kind,
  );
}

test("a log tells everything in order, with each run of steps together", () => {
  const log = logOf(
    brief,
    agent("First the tools", [
      call("p", StepKind.PACKAGES, { step: { kind: StepKind.PACKAGES, subject: "ffmpeg" } }),
      call("c"),
    ]),
    result("p", "7.1"),
    ended("c", CommandRunState.COMPLETED),
    agent("", [
      call("page", StepKind.WEB_PAGE),
      call("ask", StepKind.UNSPECIFIED, { shown: { case: "question", value: true } }),
      call("secret", StepKind.SEARCH, { shown: { case: "hidden", value: true } }),
    ]),
    result("page", '{"message":"No answer"}', { error: true }),
    person("Go on"),
    agent("", [call("w", StepKind.UNSPECIFIED, { shown: { case: "work", value: { id: "w" } } })]),
    { body: { case: "work", value: { id: "w", state: WorkState.DONE } } },
    outcome("completed"),
  );
  const { rows, processes } = readTaskLog(log, "");
  expect(told(rows)).toEqual([
    "brief",
    "agent",
    ["packages Checked packages: ffmpeg", "command Ran a command", "failure Read a web page"],
    "person",
    "work",
    "outcome",
  ]);
  expect(processes.get("p")?.state).toBe("completed");
  expect(rows.find(({ kind }) => kind === "work")).toMatchObject({ work: { state: WorkState.DONE } });
});

test("a question asked in a page has a place of its own; a plain one has none", () => {
  const asked = (id: string, given: object) =>
    call(id, StepKind.UNSPECIFIED, {
      shown: { case: "question", value: true },
      arguments: JSON.stringify({ question: "Which tone?", ...given }),
    });
  const priced = { ui: "shot.html", options: [{ label: "A film", generate: true }] };
  const calls = [asked("a", {}), asked("b", { ui: "tone.html" }), asked("c", priced)];
  const { rows } = readTaskLog(logOf(agent("", calls)), "");
  expect(rows).toMatchObject([{ kind: "page", key: "b", ui: "tone.html", text: "Which tone?" }]);
});

test("a wait for a command tells how the command is, unless the command’s own line does", () => {
  const wait = call("wait", StepKind.AWAIT_COMMAND, { step: { kind: StepKind.AWAIT_COMMAND, follows: "c" } });
  const apart = logOf(agent("", [call("c")]), result("c"), agent("Meanwhile", [wait]));
  const { rows, awaited } = readTaskLog(apart, "t");
  expect(told(rows)).toEqual([["command Ran a command"], "agent", ["command Ran a command"]]);
  expect([...awaited]).toEqual(["c"]);
  expect(told(readTaskLog(logOf(agent("", [call("c"), wait])), "t").rows)).toEqual([
    ["command Ran a command"],
  ]);
  expect(told(readTaskLog([...apart, ...logOf(result("wait"))], "t").rows)).toHaveLength(2);
});

test.each([
  ["completed", FinishEnd.DONE, "", "done", "Done"],
  ["completed", FinishEnd.STOPPED, "", "done", "Done"],
  ["completed", FinishEnd.BLOCKED, "", "blocked", "Blocked. Send a message to help it on."],
  [
    "completed",
    FinishEnd.BLOCKED,
    "denied",
    "failed",
    "It stopped at a step you denied. Send a message to go another way.",
  ],
  ["completed", FinishEnd.FAILED, "", "failed", "Zumo couldn’t finish this. Send a message to try again."],
  ["aborted", FinishEnd.UNSPECIFIED, "", "stopped", "Stopped"],
  ["failed", FinishEnd.UNSPECIFIED, "", "failed", "The task couldn’t finish. Send a message to try again."],
])("a turn that %s with end %i after “%s” is %s: %s", (how, end, code, state, words) => {
  const log = logOf(
    agent("", [call("c"), call("f", StepKind.UNSPECIFIED, { shown: { case: "finish", value: { end } } })]),
    ...(code ? [result("c", JSON.stringify({ error: code }), { error: true })] : []),
    outcome(how),
  );
  const row = readTaskLog(log, "").rows.at(-1);
  if (row?.kind !== "outcome") throw new Error("The log doesn’t end with its outcome.");
  expect(outcomeWords(row, "Zumo", false)).toMatchObject({ state, words });
});
