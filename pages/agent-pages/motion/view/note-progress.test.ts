import { expect, test } from "vitest";
import { drawableNotes, emptyMotionNotes, type MotionNote } from "../data/notes-document.ts";
import { followNotes, noProgress, type PieceState, settleAll, shownStatus } from "./note-progress.ts";
import { showNotes } from "./shown-notes.ts";

const note = (status: MotionNote["status"], facts: Partial<MotionNote> = {}): MotionNote =>
  ({ id: "n", by: "Maya", at: "", status, kind: "piece", t: 0, text: "", ...facts }) as MotionNote;
const first: PieceState = { last: "a", followed: "", newest: "a", ready: "a" };

/** What the person sees of the note after each of these moments. */
function watch(...moments: readonly (readonly [MotionNote["status"], PieceState])[]) {
  let progress = noProgress;
  return moments.map(([status, piece]) => {
    progress = followNotes(progress, { notes: [note(status)] }, piece);
    return shownStatus(progress, note(status));
  });
}

test("a change counts as done when its picture is on screen, not when the agent says so", () => {
  const second = { last: "b", followed: "", newest: "b", ready: "a" };
  expect(
    watch(["queued", first], ["done", first], ["done", second], ["done", { ...second, ready: "b" }]),
  ).toEqual(["queued", "working", "working", "done"]);
  // The notes are read again only after the new version is known.
  const seen = { ...second, ready: "b" };
  expect(watch(["queued", first], ["working", first], ["working", seen], ["done", seen]).at(-1)).toBe("done");
  // Once seen, it stays done while the version after it loads.
  const third = { last: "c", followed: "", newest: "c", ready: "x" };
  const followed = { last: "b", followed: "x", newest: "x", ready: "x" };
  expect(watch(["working", first], ["done", followed], ["done", third]).at(-1)).toBe("done");
  // The page changed, and was never presented.
  const changed = { last: "a", followed: "x", newest: "x", ready: "a" };
  expect(watch(["working", first], ["done", changed], ["done", { ...changed, ready: "x" }])).toEqual([
    "working",
    "working",
    "done",
  ]);
  // Nothing changed, so there is no picture to wait for.
  expect(watch(["working", first], ["failed", first])).toEqual(["working", "failed"]);
  // Finished before anybody looked.
  expect(watch(["done", first])).toEqual(["done"]);
});

test.each(["constructor", "__proto__"])("a note whose id is %s goes on like any other", (id) => {
  const second = { last: "b", followed: "", newest: "b", ready: "b" };
  const taken = followNotes(noProgress, { notes: [note("working", { id })] }, first);
  expect(followNotes(taken, { notes: [note("working", { id })] }, first)).toBe(taken);
  expect(shownStatus(taken, note("done", { id }))).toBe("working");
  const seen = followNotes(taken, { notes: [note("done", { id })] }, second);
  expect(shownStatus(seen, note("done", { id }))).toBe("done");
});

test("notes that share an id come to rest", () => {
  const document = { ...emptyMotionNotes, notes: [{ ...note("queued") }, { ...note("working") }] };
  const taken = followNotes(noProgress, drawableNotes(document), first);
  expect(followNotes(taken, drawableNotes(document), first)).toBe(taken);
});

test("a picture that never comes is waited for no longer, and a second round begins anew", () => {
  const notes = [note("done")];
  let progress = followNotes(noProgress, { notes: [note("working")] }, first);
  expect(shownStatus(progress, notes[0]!)).toBe("working");
  progress = settleAll(followNotes(progress, { notes }, first), notes, "a");
  progress = followNotes(progress, { notes }, first);
  expect(shownStatus(progress, notes[0]!)).toBe("done");
  progress = followNotes(progress, { notes: [note("queued")] }, first);
  progress = followNotes(progress, { notes }, first);
  expect(shownStatus(progress, notes[0]!)).toBe("working");
  expect(followNotes(progress, { notes }, first)).toBe(progress);
});

test("notes of earlier rounds, and from before a restore, lose their numbers", () => {
  const restore = { revision: "a", at: "2030-01-02", by: "Maya", from: 1, v: 3 };
  const notes = [
    note("done", { id: "old", batch: 1, sent: "2030-01-03" }),
    note("done", { id: "undone", batch: 2, sent: "2030-01-01" }),
    note("failed", { id: "last", batch: 2, sent: "2030-01-03" }),
    note("removed", { id: "gone" }),
    note("pending", { id: "new" }),
  ];
  const shown = showNotes({ notes, restores: [restore], renders: [] }, noProgress);
  expect(shown.earlier.map(({ id }) => id)).toEqual(["old", "undone"]);
  expect(shown.current.map(({ id, number }) => [id, number])).toEqual([
    ["last", 1],
    ["new", 2],
  ]);
});
