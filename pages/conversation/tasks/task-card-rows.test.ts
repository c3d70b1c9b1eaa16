import { expect, test } from "vitest";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { callStandings } from "~/pages/threads/log/call-standing.ts";
import { agent, call, type Line, logOf, person, result } from "~/pages/threads/log/sample-log.ts";
import { commandLines, entireLog, taskSteps } from "./task-card-rows.ts";

const lines: readonly Line[] = [
  person(" Go "),
  agent("I’ll look", [
    call("one", StepKind.SEARCH),
    call("two", StepKind.SEARCH),
    call("look", StepKind.LOOK),
  ]),
  result("one"),
  result("two"),
  result("look"),
  agent("", [call("page", StepKind.WEB_PAGE)]),
  result("page", "No answer", { error: true }),
];
const again = agent("", [call("again", StepKind.WEB_PAGE)]);

function read(how: typeof taskSteps, ...more: readonly Line[]) {
  const log = logOf(...lines, ...more);
  return how(log, callStandings(log, { id: "t", state: "running", waitingOn: "" }, []));
}

test("steps with the same words are one, which goes on with the second and forgets that the first failed", () => {
  const told = (...more: readonly Line[]) =>
    read(taskSteps, ...more).map(({ text, state }) => `${state}: ${text}`);
  const before = ["you: Go", "done: Looked through your files"];
  expect(told()).toEqual([...before, "failed: Reading a web page"]);
  expect(told(again)).toEqual([...before, "running: Reading a web page"]);
  expect(told(again, result("again"))).toEqual([...before, "done: Read a web page"]);
});

test("a command that never ran isn’t said to be running", () => {
  const log = logOf(agent("", [call("one", StepKind.COMMAND)]));
  const told = (state: string) =>
    taskSteps(log, callStandings(log, { id: "t", state, waitingOn: "approval" }, [])).map(({ text }) => text);
  expect([told("running"), told("waiting"), told("terminal")]).toEqual([
    ["Running a command"],
    ["Run a command"],
    ["Run a command"],
  ]);
});

test("the entire log has every call, with the reason of a failure", () => {
  const rows = read(entireLog, again);
  expect(rows.map(({ key }) => key)).toEqual(["you-1", "said-2", "one", "two", "look", "page", "again"]);
  expect(rows.find(({ key }) => key === "page")).toMatchObject({ state: "failed", error: "No answer" });
});

test("a command is told one part a line", () => {
  expect(commandLines("mkdir a && cd a ; ls -l\n\npwd;")).toEqual(["mkdir a", "cd a", "ls -l", "pwd"]);
});
