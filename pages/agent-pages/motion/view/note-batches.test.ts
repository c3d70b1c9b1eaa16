import { expect, test } from "vitest";
import { drawableNotes, emptyMotionNotes, type MotionNotesDocument } from "../data/notes-document.ts";
import { queuedAt, queueNotes, unqueueNotes } from "./note-batches.ts";

const note = (id: string, facts: object = {}) => ({
  id,
  by: "Maya",
  at: "2030-01-01T10:00:00.000Z",
  status: "pending",
  kind: "piece",
  t: 0,
  text: id,
  ...facts,
});
const noon = Date.parse("2030-01-01T12:00:00.000Z");
const both = new Set(["a", "b"]);
const sentBy = (document: MotionNotesDocument, now: number) =>
  queuedAt(drawableNotes(document), both, now).map(({ id }) => id);

test("notes that two people send in the same moment are sent once", () => {
  const before = {
    ...emptyMotionNotes,
    notes: [note("old", { batch: 4, status: "done" }), note("a"), note("b")],
  };
  const first = queueNotes(before, both, noon);
  expect(first.notes.slice(1)).toMatchObject([
    { status: "queued", batch: 5 },
    { status: "queued", batch: 5 },
  ]);
  expect(sentBy(first, noon)).toEqual(["a", "b"]);
  // The second one's request comes to a file that the first one has written.
  const second = queueNotes(first, both, noon + 1);
  expect(second).toEqual(first);
  expect(sentBy(second, noon + 1)).toEqual([]);
  expect(unqueueNotes(first, 5)).toEqual({
    ...before,
    notes: before.notes.map((one) => (one.id === "old" ? one : { ...one, sent: first.notes[1]!["sent"] })),
  });
});

test("on a slow clock, notes don't seem to be from before the last restore", () => {
  const restores = [{ at: "2030-01-01T13:00:00.000Z", revision: "r", from: 1, v: 3, by: "Maya" }];
  const sent = queueNotes({ ...emptyMotionNotes, notes: [note("a")], restores }, both, noon);
  expect(sent.notes[0]!["sent"]).toBe("2030-01-01T13:00:00.000Z");
  expect(sentBy(sent, noon)).toEqual(["a"]);
});
