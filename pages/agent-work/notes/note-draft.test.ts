/*
 * Checks how many distinct pages and frames the notes of a file take up, and what becomes of
 * drafts in an outgoing message.
 */
import { expect, test } from "vitest";
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { fileAnnotationsOf } from "./message-annotations.ts";
import { countNotedFrames, hasFramesLeft, type NotePlace } from "./note-draft.ts";

const area = { x: 0.1, y: 0.2, width: 0, height: 0 };
const passage = { quote: "cup", occurrence: 0, prefix: "", suffix: "" };

// A page or time counts only together with an area. That is why a bare time, a span, a passage and
// an area without page or time add up to 0.
test.each<[string, readonly NotePlace[], number]>([
  [
    "pages count once",
    [
      { page: 3, area },
      { page: 3, area },
      { page: 5, area },
    ],
    2,
  ],
  [
    "frames count once",
    [
      { at: 12.5, area },
      { at: 12.5, area },
      { at: 14, area },
    ],
    2,
  ],
  [
    "only what is looked at as a picture counts",
    [{ at: 3 }, { span: { track: AnnotationTrack.VIDEO, start: 0, end: 2 } }, { page: 2, passage }, { area }],
    0,
  ],
])("%s", (_, notes, frames) => {
  expect(countNotedFrames(notes)).toBe(frames);
  // With 9 frames taken by other files and a limit of 10, there is room only if this file adds
  // none: 0 + 9 is below 10, 2 + 9 isn't.
  expect(hasFramesLeft(notes, 9)).toBe(frames === 0);
});

// The sort keys are 9, 1 and 1. The span's start ties with the time of the third note, and the
// stable sort keeps those two in the order given.
test("a message carries notes in the order of the file, with plain paths and words", () => {
  const { path, annotations } = fileAnnotationsOf("/Film/Cut.mp4", [
    { id: "late", text: " Softer \n", at: 9 },
    {
      id: "first",
      text: "",
      span: { track: AnnotationTrack.AUDIO, start: 1, end: 4 },
      image: { path: "/Moodboard/Dusk.webp" },
    },
    { id: "same time", text: "Here", at: 1, area },
  ]);
  expect(path).toBe("Film/Cut.mp4");
  expect(annotations.map(({ text, imagePath }) => [text, imagePath])).toEqual([
    ["", "Moodboard/Dusk.webp"],
    ["Here", ""],
    ["Softer", ""],
  ]);
  expect(annotations[1]).toMatchObject({ at: 1, area });
  // A place that the draft lacks stays unset in the message instead of turning into 0.
  expect(annotations[1]?.page).toBeUndefined();
});
