import { expect, test } from "vitest";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, logOf, person, result } from "~/pages/threads/log/sample-log.ts";
import { commandLines, taskCardRows } from "./task-card-rows.ts";

const log = logOf(
  person(" Go "),
  agent("I’ll look", [
    call("one", StepKind.SEARCH),
    call("two", StepKind.SEARCH),
    call("look", StepKind.LOOK),
  ]),
  agent("", [call("page", StepKind.WEB_PAGE)]),
  result("page", "No answer", { error: true }),
  agent("", [call("again", StepKind.WEB_PAGE)]),
);

test("steps with the same words are one, which goes on with the second and forgets that the first failed", () => {
  const rows = taskCardRows(log, undefined, false).map(({ text, state }) => `${state}: ${text}`);
  expect(rows).toEqual(["you: Go", "done: Looked through your files", "done: Read a web page"]);
  expect(taskCardRows(log.slice(0, 4), undefined, false).at(-1)?.state).toBe("failed");
});

test("the entire log has every call, with the reason of a failure", () => {
  const rows = taskCardRows(log, undefined, true);
  expect(rows.map(({ key }) => key)).toEqual(["you-1", "said-2", "one", "two", "look", "page", "again"]);
  expect(rows.find(({ key }) => key === "page")).toMatchObject({ state: "failed", error: "No answer" });
});

test("a command is told one part a line", () => {
  expect(commandLines("mkdir a && cd a ; ls -l\n\npwd;")).toEqual(["mkdir a", "cd a", "ls -l", "pwd"]);
});
