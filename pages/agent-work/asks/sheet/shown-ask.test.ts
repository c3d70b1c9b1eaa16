/*
 * Runs followAsks through short histories of lists, handing each result to the next call as a
 * caller would, and checks which ask is on top. Further tests cover how arrivals are counted and
 * how the waiting text is put.
 */
import { expect, test } from "vitest";
import { followAsks, noAskShown, waitingText } from "./shown-ask.ts";

/**
 * One ask for each letter: "AC" gives the keys A and C.
 */
const asks = (keys: string) => keys.split("").map((key) => ({ key }));
/**
 * An empty string stands for a collapsed sheet, whatever its current ask is.
 */
const shownOf = ({ current, collapsed }: ReturnType<typeof followAsks>) => (collapsed ? "" : current);

test.each([
  { name: "the next one takes the place of an answered one", lists: ["AC", "A"], shown: ["C", "A"] },
  { name: "an open sheet stays where it is when more is asked", lists: ["DABC"], shown: ["B"] },
  { name: "what is new shows after everything was answered", lists: ["", "D"], shown: ["B", "D"] },
])("of A, B and C with B on top, $name", ({ lists, shown }) => {
  // B is at index 1. With "AC" that index now holds C; with "A" it is cut to 0, which gives A.
  let state = followAsks(noAskShown, asks("ABC"), "B");
  expect(lists.map((list) => (state = followAsks(state, asks(list), "B")).current)).toEqual(shown);
});

test("a closed sheet opens for what is new in an ask, and shows that one", () => {
  const [one, group] = [{ key: "question" }, { key: "approve-task", latest: "1" }];
  const closed = { ...followAsks(noAskShown, [one, group]), collapsed: true };
  // The same list has no new signature, so the sheet stays closed.
  expect(shownOf(followAsks(closed, [one, group]))).toBe("");
  expect(shownOf(followAsks(closed, [one, { ...group, latest: "2" }]))).toBe("approve-task");
});

test.each([
  { name: "a question that was read as it was written", closes: false, arrivals: 1 },
  { name: "one whose sheet was closed meanwhile", closes: true, arrivals: 2 },
])("$name has come to the top by itself $arrivals times", ({ closes, arrivals }) => {
  const drafted = followAsks(noAskShown, [{ key: "draft" }]);
  // The empty list in between leaves "draft" as the current key, by which the finished question is
  // then recognised.
  const none = followAsks({ ...drafted, collapsed: closes }, []);
  const asked = followAsks(none, [{ key: "question", draftKey: "draft" }]);
  expect([shownOf(asked), asked.arrivals]).toEqual(["question", arrivals]);
});

test("an ask named from elsewhere comes forward once it is there, once each time", () => {
  let state = followAsks(noAskShown, asks("A"), "B");
  expect(state.current).toBe("A");
  state = followAsks(state, asks("AB"), "B");
  expect(state.current).toBe("B");
  // Focus on B was already used up, so naming it again changes nothing until a call without a
  // focus has cleared it.
  const other = { ...state, current: "A" };
  expect(followAsks(other, asks("AB"), "B").current).toBe("A");
  expect(followAsks(followAsks(other, asks("AB")), asks("AB"), "B").current).toBe("B");
});

// Names are counted once per session, but the number counts asks: three sessions with four asks
// give 4.
test.each([
  ["Film", "Film needs you"],
  ["Film Film", "Film needs you"],
  ["Film Poster", "Film and Poster need you"],
  ["Film Poster Song Song", "4 asks waiting"],
])("%s: %s", (names, text) => {
  expect(waitingText(names.split(" ").map((who) => ({ sessionId: who, who })))).toBe(text);
});
