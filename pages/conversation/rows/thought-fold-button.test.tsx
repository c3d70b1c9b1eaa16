import { create } from "@bufbuild/protobuf";
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import { EntrySchema, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SharedValue } from "~/pages/base/shared-value.ts";
import { collectCallFacts } from "~/pages/threads/log/call-facts.ts";
import { CallFactsContext, ThoughtsContext } from "~/pages/threads/log/contexts.ts";
import { ThoughtFoldButton } from "./thought-fold-button.tsx";

test("of steps that were begun together, the one that runs is told", () => {
  const toolCalls = ["clay", "glaze", "kiln"].map((subject) => ({
    id: subject,
    step: { kind: StepKind.WEB_SEARCH, subject },
  }));
  const log = [
    create(EntrySchema, {
      seq: 1n,
      turnId: "turn",
      body: { case: "message", value: { role: "agent", toolCalls } },
    }),
    create(EntrySchema, { seq: 2n, turnId: "turn", body: { case: "toolResult", value: { callId: "clay" } } }),
  ];
  const facts = collectCallFacts(log, { id: "turn", state: "running", waitingOn: "" }, [{ callId: "glaze" }]);
  const span = { first: 1n, call: "clay", from: 0, to: 7 };
  const thoughts = { thoughts: new Map([["block", span]]), live: "block", open: new Set<string>() };
  const { container } = render(
    <CallFactsContext value={new SharedValue(facts)}>
      <ThoughtsContext value={new SharedValue(thoughts)}>
        <ThoughtFoldButton block="block" />
      </ThoughtsContext>
    </CallFactsContext>,
  );
  expect(container.textContent).toContain("Searching the web for “glaze”");
});
