import { expect, test } from "vitest";
import { answerText, parseAnsweredQuestion } from "~/pages/threads/log/answer-text.ts";
import { draftedQuestionFrom } from "~/pages/threads/log/question-arguments.ts";
import { markdownToOneLine } from "./markdown-to-one-line.ts";
import { nextOption } from "./next-option.ts";

const options = ["A", "B", "C"];

test.each([
  { multiple: true, picked: ["B", "A"], typed: " xyz ", sent: "A\nB\nxyz" },
  { multiple: true, picked: [], typed: " xyz ", sent: "xyz" },
  { multiple: false, picked: ["B"], typed: "Another way", sent: "Another way" },
])("picks $picked and the words “$typed” are sent as $sent", ({ multiple, picked, typed, sent }) => {
  expect(answerText({ options, multiple }, picked, typed)).toBe(sent);
});

test.each([
  ["a pick with its sketch", {}, { answer: "A" }, "A<svg/> | "],
  [
    "several picks and a note",
    { multiple: true },
    { answer: "A\nB\n\nBoth, please\n\nSoon" },
    "A<svg/>, B | Both, please\n\nSoon",
  ],
  ["a withdrawn question", {}, { withdrawn: true }, " | "],
  ["a blank answer", {}, { answer: " \n" }, undefined],
  ["an answer of another kind", {}, { answer: 4 }, undefined],
])("the log tells of %s", (_name, asked, result, told) => {
  const call = { question: "Which?", options: [{ label: "A", sketch: "<svg/>" }, "B"], ...asked };
  const answered = parseAnsweredQuestion(JSON.stringify(call), JSON.stringify(result));
  const picks = answered?.picks.map(({ label, sketch }) => label + sketch).join(", ");
  expect(answered && `${picks} | ${answered.note}`).toBe(told);
});

test("an answer cut short tells nothing", () => {
  expect(parseAnsweredQuestion('{"question":"Which?"}', '{"answer":"A')).toBeUndefined();
});

test("an option shows once its sketch begins, and then stays", () => {
  const value = { question: "Which?", options: [{ label: "A", sketch: "<svg>" }, { label: "B" }] };
  const shown = (logged: boolean, count: number) => draftedQuestionFrom(value, logged, count)?.options;
  expect([shown(false, 0), shown(false, 2), shown(true, 0)]).toEqual([["A"], ["A", "B"], ["A", "B"]]);
  expect(draftedQuestionFrom({ ...value, ui: "apps/pick/index.html" }, true, 0)).toBeUndefined();
});

test("a context reads as one line", () => {
  const text =
    "# Two ways\n\nThe **first** is `quick`:\n- see [the plan](/plan.md)\n- keep my_file_name\nThen _rest_.";
  expect(markdownToOneLine(text)).toBe(
    "Two ways The first is quick: · see the plan · keep my_file_name · Then rest.",
  );
});

test.each([
  { key: "ArrowDown", at: 4, columns: 1, next: 0 },
  { key: "ArrowUp", at: 0, columns: 1, next: 4 },
  { key: "ArrowRight", at: 0, columns: 1, next: undefined },
  { key: "ArrowDown", at: 3, columns: 3, next: 4 },
  { key: "ArrowLeft", at: 0, columns: 3, next: 0 },
])("$key on option $at of five in $columns columns leads to $next", ({ key, at, columns, next }) => {
  expect(nextOption(key, at, 5, columns)).toBe(next);
});
