import { expect, test } from "vitest";
import {
  drawableNotes,
  emptyMotionNotes,
  type MotionNote,
  type MotionNotesDocument,
} from "../data/notes-document.ts";
import { askForLevel, levelText, levelWish, musicLevels } from "./music-level.ts";

const ask = (document: MotionNotesDocument, level: number) => {
  const note: MotionNote = { id: "level", by: "Maya", at: "", status: "pending", ...levelWish(level, 2) };
  return askForLevel(document, note, -3);
};

test("however often somebody changes their mind, there is one note about the loudness, or none", () => {
  const back = ask(emptyMotionNotes, 0);
  expect(back.notes).toMatchObject([
    { text: "Music back to the level it was made at", sound: { level: 0 }, t: 2 },
  ]);
  const louder = ask(back, 4);
  expect(louder.notes).toMatchObject([{ text: "Music 4 dB louder than it was made", status: "pending" }]);
  expect(ask(louder, -3).notes).toMatchObject([{ status: "removed" }]);
  expect(ask(emptyMotionNotes, -3)).toBe(emptyMotionNotes);
});

test("a level that the agent is at counts as the one in force", () => {
  const { notes } = drawableNotes({
    ...emptyMotionNotes,
    notes: ask(emptyMotionNotes, 4).notes.map((note) => ({ ...note, status: "working" })),
  });
  expect(musicLevels(notes, -3)).toEqual({ inForce: 4, asked: 4 });
  expect([4, -6, 0].map(levelText)).toEqual(["+4 dB", "−6 dB", "As made"]);
});
