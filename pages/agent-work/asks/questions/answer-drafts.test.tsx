import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { QuestionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import {
  addToAnswer,
  type AnswerChange,
  type AnswerDraft,
  changeAnswer,
  useAnswer,
  useAnswerDraft,
  useLeftAnswers,
} from "./answer-drafts.ts";

const options = ["Free", "Paid", "Dear"];
const priced = { options, optionPrices: [0n, 20_000n, 90_000n], multiple: false };
const plain = { options, optionPrices: [], multiple: false };
const several = { options, optionPrices: [], multiple: true };
const nothing: AnswerDraft = { typed: "", picked: [] };
const paid: AnswerDraft = { typed: "", picked: ["Paid"] };

test.each<[string, typeof priced, AnswerDraft, AnswerChange, AnswerDraft]>([
  ["words take a paid pick back", priced, paid, { kind: "type", text: "No" }, { typed: "No", picked: [] }],
  [
    "so does going on with them",
    priced,
    { typed: "No", picked: ["Paid"] },
    { kind: "enter" },
    { typed: "No", picked: [] },
  ],
  ["an empty field leaves it", priced, paid, { kind: "enter" }, paid],
  [
    "one paid pick takes the place of another",
    priced,
    paid,
    { kind: "press", label: "Dear" },
    { typed: "", picked: ["Dear"] },
  ],
  ["a free option is an answer, no pick", priced, nothing, { kind: "press", label: "Free" }, nothing],
  ["so is one of a plain question", plain, nothing, { kind: "press", label: "Paid" }, nothing],
  [
    "several picks keep the order of the options",
    several,
    { typed: "And", picked: ["Dear"] },
    { kind: "press", label: "Free" },
    { typed: "And", picked: ["Free", "Dear"] },
  ],
  ["a second press takes one of them back", several, paid, { kind: "press", label: "Paid" }, nothing],
  [
    "words stand beside them",
    several,
    paid,
    { kind: "type", text: "And" },
    { typed: "And", picked: ["Paid"] },
  ],
])("%s", (_name, question, draft, change, expected) => {
  expect(changeAnswer(question, draft, change)).toEqual(expected);
});

test("words for a question that somebody else answered come back, once, and those that were sent don't", async () => {
  const begin = (id: string, text: string) => {
    const { result } = renderHook(() => useAnswerDraft(create(QuestionSchema, { id })));
    act(() => result.current[1]({ kind: "type", text }));
  };
  begin("theirs", "By the window");
  begin("late", "On the left");
  begin("mine", "On the right");
  const cache = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  let refuse: (reason: Error) => void = () => undefined;
  const { result: late } = renderHook(
    () => useAnswer<string>("late", () => new Promise((_, reject) => (refuse = reject))),
    { wrapper },
  );
  await act(async () => void late.current.start("On the left"));
  const closed = [
    { id: "theirs", answer: "In the middle" },
    { id: "late", answer: "In the middle" },
    { id: "mine", answer: "On the right" },
  ];
  const giveBack = vi.fn<(typed: string) => void>();
  renderHook(() => useLeftAnswers(closed, giveBack), { wrapper });
  expect(giveBack.mock.calls).toEqual([["By the window"]]);

  refuse(new Error("It has been answered."));
  await waitFor(() => expect(giveBack.mock.calls).toEqual([["By the window"], ["On the left"]]));
});

test("words that come back join an answer that was begun, once", () => {
  const { result } = renderHook(() => useAnswerDraft(create(QuestionSchema, { id: "film" })));
  act(() => result.current[1]({ kind: "type", text: "Not yet" }));
  act(() => addToAnswer("film", "No"));
  act(() => addToAnswer("film", "No"));
  expect(result.current[0].typed).toBe("Not yet\n\nNo");
});
