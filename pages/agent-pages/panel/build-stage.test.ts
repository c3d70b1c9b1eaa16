import { expect, test } from "vitest";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, logOf } from "~/pages/threads/log/sample-log.ts";
import { type BuildStage, buildStage, hasWritten, type PageBuild } from "./build-stage.ts";

const writes = call("write", StepKind.COMMAND, {
  arguments: JSON.stringify({ command: "cat > site/plan.html <<'END'\n<body>Plan\nEND" }),
});
const checks = call("check", StepKind.COMMAND, {
  step: { kind: StepKind.COMMAND, input: "zumo-ui check site/plan.html" },
});
const shows = call("show", StepKind.SHOW, { step: { kind: StepKind.SHOW, path: "/site/plan.html" } });
const looks = call("look", StepKind.LOOK);

test.each<readonly [string, Parameters<typeof agent>[1], Partial<PageBuild>, BuildStage, BuildStage]>([
  ["nothing is there yet", [], { begun: false }, 0, 0],
  ["it is being written", [writes], { running: new Set(["write"]) }, 0, 1],
  ["it is written on after a check", [writes], { running: new Set(["write"]) }, 2, 2],
  ["a tool for pages goes over it", [writes, checks], { running: new Set(["check"]) }, 1, 2],
  ["somebody sees it with fresh eyes", [writes, looks], {}, 1, 2],
  ["the person has it", [writes, checks, shows], { presented: true }, 2, 3],
  ["it is written again after that", [shows, writes], { presented: true }, 3, 2],
  [
    "it was written again, and the turn is over",
    [shows, writes],
    { presented: true, outcome: "completed" },
    2,
    3,
  ],
])("the stage of a page: %s", (_, calls, facts, before, stage) => {
  const build: PageBuild = {
    path: "site/plan.html",
    turnId: "t",
    outcome: "",
    entries: logOf(agent("", calls)).map((entry) => ({ ...entry, turnId: "t" })),
    running: new Set(),
    begun: true,
    presented: false,
    ...facts,
  };
  expect(buildStage(build, before)).toBe(stage);
});

test("a turn has to do with a page only when it has worked on that one", () => {
  const entries = logOf(agent("", [writes, checks])).map((entry) => ({ ...entry, turnId: "t" }));
  const asked = (turnId: string, path: string) => hasWritten(entries, turnId, path);
  expect([
    asked("t", "/site/plan.html"),
    asked("t", "site/other.html"),
    asked("u", "site/plan.html"),
  ]).toEqual([true, false, false]);
});
