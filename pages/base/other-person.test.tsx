import { beforeEach, expect, test, vi } from "vitest";
import { noticePerson, onOtherPerson } from "./other-person.ts";

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test("whoever signs in again finds their unsent words, and nobody else does", () => {
  const forget = vi.fn<() => void>();
  onOtherPerson(forget);
  const kept = () => [sessionStorage.getItem("zumo.draft.chat"), localStorage.getItem("zumo.ui-draft.page")];
  noticePerson("maya");
  sessionStorage.setItem("zumo.draft.chat", "Dear Jonas");
  localStorage.setItem("zumo.ui-draft.page", "{}");

  noticePerson("");
  noticePerson("maya");
  expect([...kept(), forget.mock.calls.length]).toEqual(["Dear Jonas", "{}", 0]);
  noticePerson("jonas");
  expect([...kept(), forget.mock.calls.length]).toEqual([null, null, 1]);
});
