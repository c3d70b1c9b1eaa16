import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  AnswerQuestionResponseSchema,
  QuestionSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type SessionClient, SessionClientContext } from "~/pages/threads/session-client.ts";
import { QuestionCard } from "./question-card.tsx";

test("what costs credits is chosen in the app, also when the question has a page, and bought by “Generate” alone", async () => {
  const question = create(QuestionSchema, {
    id: "shot",
    text: "Which shot?",
    options: ["A photo", "A film"],
    optionPrices: [0n, 1_200_000n],
    ui: "apps/shot/index.html",
  });
  const answerQuestion = vi.fn(async () => create(AnswerQuestionResponseSchema));
  const client: Partial<SessionClient> = { answerQuestion };
  render(
    <QueryClientProvider client={new QueryClient()}>
      <SessionClientContext value={client as SessionClient}>
        <QuestionCard workspaceId="studio" question={question} onDone={() => undefined} />
      </SessionClientContext>
    </QueryClientProvider>,
  );
  await userEvent.click(screen.getByRole("radio", { name: /A film/ }));
  expect(answerQuestion).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole("button", { name: /^Generate A film for/ }));
  expect(answerQuestion).toHaveBeenCalledWith(expect.objectContaining({ answer: "A film" }));
});
