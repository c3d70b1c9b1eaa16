/*
 * Plays changes through `changeView` and checks what the person ends up with: which version shows,
 * whether the running export is watched, and whether a form stays open. Only two versions exist
 * while the changes are made; the third counts when the result is read, which tells "the newest"
 * apart from "version 2". An export called "export" is under way throughout.
 */
import { expect, test } from "vitest";
import { changeView, isWatched, type PieceView, type ViewChange } from "./piece-view.ts";

const version = (number: number) => ({ number, revision: `r${number}`, at: "", by: "Zumo" });
const two = [version(1), version(2)];
const three = [...two, version(3)];
const start: PieceView = { isEditing: false };
const music = { kind: "sound", sound: { id: "music", kind: "music", name: "Music" } } as const;
const onMusic = { kind: "selection", selection: music, seconds: 0, noteId: "a" } as const;
const onSpot = { ...onMusic, selection: { kind: "pin", x: 1, y: 1 } } as const;
const moment = { kind: "moment", moment: { seconds: 1, mode: "insert", exact: false }, noteId: "b" } as const;

/** What shows in the end, when a third version comes after the last of the changes. */
function after(from: PieceView, ...changes: readonly ViewChange[]): PieceView {
  return changes.reduce((view, change) => changeView(view, change, two, "export"), from);
}

test.each<readonly [string, PieceView, readonly ViewChange[], number]>([
  ["who has chosen nothing sees the newest", start, [], 3],
  ["so does who picked what was the newest", start, [{ type: "pick", version: 2 }], 3],
  ["an older version stays", start, [{ type: "pick", version: 1 }], 1],
  [
    "a version asked for from elsewhere stays, too, over a video",
    { ...start, video: "v" },
    [{ type: "ask", version: 1 }],
    1,
  ],
  ["a version that there isn't is the newest", start, [{ type: "ask", version: 9 }], 3],
  ["a restored version is the newest", start, [{ type: "pick", version: 1 }, { type: "restored" }], 3],
  ["notes are made on the newest", start, [{ type: "pick", version: 1 }, { type: "edit" }], 3],
  [
    "after its video, an older version shows again",
    start,
    [
      { type: "pick", version: 1 },
      { type: "video", video: "v" },
      { type: "video", video: undefined },
    ],
    1,
  ],
])("%s", (_, from, changes, shown) => {
  // Picking 2 of two versions stores no version, so the result falls through to 3; picking 1
  // stores it, and 1 stays.
  const view = after(from, ...changes);
  expect(view.video).toBeUndefined();
  expect(view.version ?? three.at(-1)!.number).toBe(shown);
});

test("an export is watched until the person goes elsewhere, and the next one anew", () => {
  const render = { at: "export" };
  expect(isWatched(start, render)).toBe(true);
  // Pointing at something isn't going elsewhere: `select` leaves `leftRender` unset, so the export
  // is still watched.
  expect(isWatched(after(start, { type: "select", pointing: undefined }), render)).toBe(true);
  for (const change of [
    { type: "play" },
    { type: "seek" },
    { type: "pick", version: undefined },
    { type: "video", video: "v" },
  ] as const) {
    expect(isWatched(after(start, change), render)).toBe(false);
    // Only the export with the `at` that was left is unwatched, so another one shows. The video is
    // closed first, because an open one keeps any export from being watched.
    expect(isWatched(after(start, change, { type: "video", video: undefined }), { at: "next" })).toBe(true);
  }
  expect(isWatched(after(start, { type: "play" }, { type: "watch" }), render)).toBe(true);
});

test("playing closes the form, except that of the music, whose level is set by ear", () => {
  const pointing = (from: PieceView["pointing"], type: "play" | "seek" | "done") =>
    after({ isEditing: true, pointing: from }, { type }).pointing;
  expect(pointing(onSpot, "play")).toBeUndefined();
  expect(pointing(moment, "play")).toBeUndefined();
  // `toBe` holds it to the same form object, so the id of its note stays the same while the music
  // plays.
  expect(pointing(onMusic, "play")).toBe(onMusic);
  expect(pointing(onSpot, "seek")).toBeUndefined();
  // A seek closes forms of the kind `selection` alone, so the one for a moment stays, although
  // playing closes it.
  expect(pointing(moment, "seek")).toBe(moment);
  expect(pointing(onMusic, "done")).toBeUndefined();
});
