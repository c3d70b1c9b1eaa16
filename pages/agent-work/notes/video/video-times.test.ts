/*
 * Checks the time rules at their edges: tick spacing, how long a note shows, and when two times
 * mean one frame.
 */
import { expect, test } from "vitest";
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { NotePlace } from "../note-draft.ts";
import { isAbout, isOnFrame, timelineTicks } from "./video-times.ts";

// For 95 s, a step of 10 would give 9.5 parts, above the limit of 8, so 15 is taken: 6 whole steps
// and the tick at 0 make 7. At 7200 s no step fits and the largest is used.
test.each([
  [3, 0.5, 7],
  [95, 15, 7],
  [7200, 600, 13],
  [0, 0.5, 1],
])("a video of %d s has a tick every %d s", (length, step, count) => {
  const ticks = timelineTicks(length);
  expect(ticks).toHaveLength(count);
  // A video of 0 s has a single tick, so there is no second one to compare.
  expect(ticks[1] ?? step).toBe(step);
});

const area = { x: 0, y: 0, width: 0, height: 0 };
const span = { track: AnnotationTrack.VIDEO, start: 2, end: 4 };

test.each<[string, NotePlace, readonly number[], readonly number[]]>([
  ["a moment shows for a while", { at: 10 }, [10, 11.49], [9.99, 11.5]],
  ["a span shows until its end", { span }, [2, 3.9], [1.9, 4]],
  ["a frame is marked instead", { at: 10, area }, [], [10]],
])("%s", (_, note, shown, hidden) => {
  expect(shown.every((seconds) => isAbout(note, seconds))).toBe(true);
  expect(hidden.some((seconds) => isAbout(note, seconds))).toBe(false);
});

test("times that hardly differ are the same frame", () => {
  expect(isOnFrame({ at: 12.5, area }, 12.5015)).toBe(true);
  expect(isOnFrame({ at: 12.5, area }, 12.54)).toBe(false);
  expect(isOnFrame({ at: 12.5, area }, undefined)).toBe(false);
});
