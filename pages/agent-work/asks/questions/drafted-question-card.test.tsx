import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { InputKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { writeLive } from "~/pages/threads/live-value.ts";
import { emptyThread, liveStateValue, type ToolInputDraft } from "~/pages/threads/thread-state.ts";
import { DraftedQuestionCard } from "./drafted-question-card.tsx";

test("a refused question stays until the next one has an option to show", async () => {
  const cache = new QueryClient();
  const live = liveStateValue("studio", "chat");
  const write = (callId: string, ...options: readonly string[]) => {
    const value = { question: "Where to?", options: options.map((label) => ({ label, sketch: "<svg>" })) };
    const draft = { callId, kind: InputKind.QUESTION, value, logged: false } as Partial<ToolInputDraft>;
    writeLive(cache, live, { ...emptyThread, inputs: new Map([[callId, draft as ToolInputDraft]]) });
  };
  write("first", "Left");
  const { container } = render(
    <QueryClientProvider client={cache}>
      <DraftedQuestionCard workspaceId="studio" sessionId="chat" />
    </QueryClientProvider>,
  );
  const reads = (text: string) => waitFor(() => expect(container.textContent).toBe(text));
  await reads("Where to?1Left");
  writeLive(cache, live, emptyThread);
  write("second");
  await reads("Redrawing the options…1Left");
  write("second", "Right");
  await reads("Where to?1Right");
});
