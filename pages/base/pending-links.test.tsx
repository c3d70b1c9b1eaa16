/*
 * Checks how a link waits in session storage until it is taken, expires or is dropped for another
 * person, and how a double click is told from two clicks. Time moves only by the faked clock,
 * which has to drive both Date.now, for a link's age, and performance.now, for the gap between
 * presses.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { noticePerson } from "./other-person.ts";
import { isSecondHalf, keepPendingLink, rememberPendingLink, takePendingLink } from "./pending-links.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ["/sessions/abc?x=1", { to: "/", href: "/sessions/abc?x=1" }],
  ["//elsewhere.example", { to: "/open", search: { link: "//elsewhere.example" } }],
  ["zumo://w/1", { to: "/open", search: { link: "zumo://w/1" } }],
])("%s leads where it points, once", (link, target) => {
  rememberPendingLink(link);
  expect(takePendingLink()).toEqual(target);
  expect(takePendingLink()).toBeUndefined();
});

// Kept at 29 minutes and taken at 58, the link is only 29 minutes old.
test("a pending link lives 30 minutes, and keeping it starts them again", () => {
  rememberPendingLink("/computers");
  vi.advanceTimersByTime(29 * 60_000);
  keepPendingLink();
  vi.advanceTimersByTime(29 * 60_000);
  expect(takePendingLink()).toEqual({ to: "/", href: "/computers" });

  rememberPendingLink("/computers");
  vi.advanceTimersByTime(30 * 60_000);
  // The limit is exclusive: at exactly 30 minutes the link is gone, and taking it clears the
  // stored entry too.
  expect(takePendingLink()).toBeUndefined();
  expect(sessionStorage.getItem("zumo.link")).toBeNull();
});

test.each([
  ["/sessions/abc", false],
  ["zumo://w/1", true],
  ["/oauth/authorize?client=1", true],
])("after another person has signed in, %s is still to be opened: %s", (link, isKept) => {
  // This goes before the link is stored, because an earlier case leaves "jonas" as the last person
  // and the change to "maya" would drop it.
  noticePerson("maya");
  rememberPendingLink(link);
  noticePerson("maya");
  expect(sessionStorage.getItem("zumo.link")).not.toBeNull();
  noticePerson("jonas");
  expect(takePendingLink() !== undefined).toBe(isKept);
});

test("a double click on a link is one press, and two clicks are two", () => {
  const press = (link: string, laterMs: number) => {
    vi.advanceTimersByTime(laterMs);
    return !isSecondHalf(link);
  };
  const presses = [
    press("zumo://a", 0),
    press("zumo://a", 200),
    press("zumo://b", 200),
    press("zumo://b", 900),
  ];
  // The fourth press repeats the link, but 900 ms is past the 500 ms window.
  expect(presses).toEqual([true, false, true, true]);
});
