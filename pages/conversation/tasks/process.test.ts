import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { CommandRunState, ToolResultSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cleanProcessOutput } from "~/pages/threads/processes/process-output.ts";
import {
  keepTerminalProcessState,
  processResultOf,
  splitAtOmitted,
} from "~/pages/threads/processes/process-result.ts";
import { parseRenderProgress } from "~/pages/threads/processes/render-frames.tsx";
import { commandWords } from "./command-step-row.tsx";

function resultOf(state: CommandRunState, exitCode = 0) {
  return processResultOf(create(ToolResultSchema, { process: { id: "p", state, exitCode } }))![1];
}

test.each([
  [CommandRunState.COMPLETED, 0, "", "Ran a command"],
  [CommandRunState.COMPLETED, 2, "", "Ran a command · didn’t work"],
  [CommandRunState.CANCELLED, 130, "", "Ran a command · stopped"],
  [CommandRunState.REJECTED, 0, "denied", "A command didn’t run: you denied it"],
  [
    CommandRunState.REJECTED,
    0,
    "computer_lost",
    "A command didn’t work: the computer it was using went offline",
  ],
])(
  "a command that ended in state %i with code %i and refusal “%s” is told in words",
  (state, code, refusal, words) => {
    const result = { ...resultOf(state, code), refusal };
    expect(commandWords("", "failed", result)).toBe(words);
  },
);

test("a late word that a process runs doesn’t hide how it ended", () => {
  const ended = resultOf(CommandRunState.FAILED, 1);
  expect(keepTerminalProcessState(ended, resultOf(CommandRunState.RUNNING))).toBe(ended);
});

test.each([
  ["10%\r55%\r100%\ndone\r\n", "100%\ndone\n"],
  ["\u001b[1;32mgreen\u001b[0m \u001b(Bplain\u0007", "green plain"],
  ["\u001b]0;title\u001b\\text \u001b]0;other\u0007more", "text more"],
  ["\u001b[12\nnext", "\nnext"],
  [`\u001b[${"1".repeat(300)}`, "1".repeat(44)],
])("%j is left as a terminal would show it", (output, shown) => {
  expect(cleanProcessOutput(output)).toBe(shown);
});

test("an output tells how much of it is missing, and where the rest is", () => {
  const output = "one\n[… 1 line, 2 KB omitted; the log is in /log …]\nlast";
  expect(splitAtOmitted({ output, omittedBytes: 2000, logPath: "/log" })).toEqual({
    before: "one",
    omitted: "1 line (2 KB) not shown · the whole log stays on this computer for 7 days",
    after: "last",
  });
  expect(splitAtOmitted({ output, omittedBytes: 0, logPath: "" })).toBeUndefined();
});

test("the frames of a render are those of its last whole line", () => {
  const output = "rendered 3 of 10 frames\rrendered 4 of 10 frames\rrendered 5 of 10 frames, almost\rrend";
  expect(parseRenderProgress(output)).toEqual({ done: 4, total: 10 });
});
