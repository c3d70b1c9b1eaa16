/*
 * Runs useNotes through editing sessions and checks what it hands back. The steps read
 * result.current anew and have an act of their own, because the hook's functions close over the
 * notes of the render they came from.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { NoteDraft } from "./note-draft.ts";
import { useNotes } from "./use-notes.ts";

const given: readonly NoteDraft[] = [{ id: "one", text: "Warmer" }];

function edit() {
  const onDone = vi.fn<(notes: readonly NoteDraft[]) => void>();
  const { result } = renderHook(() => useNotes(given, onDone));
  const done = () => {
    act(() => result.current.done());
    return onDone.mock.lastCall![0];
  };
  return { result, done };
}

test("who only looks hands back the very notes they were given", () => {
  const { result, done } = edit();
  act(() => result.current.open("one"));
  act(() => result.current.close());
  act(() => result.current.add({ page: 2 }));
  expect(result.current.notes).toHaveLength(2);
  // The added note is still fresh and has no content, so closing removes it, and done finds only
  // the given note object again.
  act(() => result.current.close());
  expect(result.current.notes).toHaveLength(1);
  expect(done()).toBe(given);
});

test("a note that is an image stays, one that was emptied goes", () => {
  const { result, done } = edit();
  act(() => result.current.add({ page: 2 }));
  const { id } = result.current.opened!;
  act(() => result.current.change(id, { image: { path: "/Dusk.webp" } }));
  act(() => result.current.close());
  act(() => result.current.change("one", { text: "  " }));
  expect(done().map((note) => note.id)).toEqual([id]);
  // Takes off the last note, the one with the image. The emptied one is still there, since done
  // filters what it hands over and leaves the state alone.
  act(() => result.current.undo());
  expect(result.current.notes.map((note) => note.id)).toEqual(["one"]);
});
