import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { noticePerson } from "~/pages/base/other-person.ts";
import { hasUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { tellFilesMoved } from "./files-moved.ts";
import type { Move } from "./moved-paths.ts";
import {
  dropUnsavedEdit,
  putUnsavedEdit,
  unsavedEditKey,
  useUnsavedEdit,
  useUnsavedEditKeys,
} from "./unsaved-edits.ts";

const move = (moves: readonly Move[], isFile: (path: string) => boolean = () => false): void =>
  tellFilesMoved(
    { workspaceId: "", repoId: "own" },
    moves.map((one) => ({ ...one, nodeId: "" })),
    isFile,
  );
const edit = { text: "Typed", admissionId: "first" };

test("edits hold the page, go along with their files, and are nobody else's", () => {
  // Another file's tests may have left edits in this process. They go with their person.
  for (const person of ["jonas", "maya"]) noticePerson(person);
  const notes = unsavedEditKey("own", "/Film/Notes.md");
  const { result: keys } = renderHook(() => useUnsavedEditKeys());
  expect(hasUnsavedWork()).toBe(false);
  act(() => putUnsavedEdit(notes, edit));
  act(() => putUnsavedEdit(unsavedEditKey("other", "/Film/Notes.md"), edit));
  expect(hasUnsavedWork()).toBe(true);

  // Who only asks which files have edits hears nothing of the typing.
  const before = keys.current;
  act(() => putUnsavedEdit(notes, { ...edit, text: "Typed on" }));
  expect(keys.current).toBe(before);

  act(() => move([{ from: "/Film", to: "/Old/Film" }]));
  expect([...keys.current].toSorted()).toEqual(["other:/Film/Notes.md", "own:/Old/Film/Notes.md"]);
  const { result: moved } = renderHook(() => useUnsavedEdit("own:/Old/Film/Notes.md"));
  expect(moved.current?.text).toBe("Typed on");

  act(() => dropUnsavedEdit("other:/Film/Notes.md"));
  noticePerson("maya");
  expect(hasUnsavedWork()).toBe(true);
  act(() => noticePerson("jonas"));
  expect(keys.current.size).toBe(0);
  expect(hasUnsavedWork()).toBe(false);
});

test("what was typed into a file that is gone stays when another file takes its name", () => {
  for (const person of ["jonas", "maya"]) noticePerson(person);
  putUnsavedEdit("own:/Film/Plan.md", edit);
  putUnsavedEdit("own:/Film/New.md", { ...edit, text: "Typed anew" });
  const moves = [{ from: "/Film/New.md", to: "/Film/Plan.md" }];
  move(moves, (path) => path === "/Film/Plan 2.md");
  const textAt = (key: string) => renderHook(() => useUnsavedEdit(key)).result.current?.text;
  expect(["own:/Film/Plan.md", "own:/Film/Plan 3.md"].map(textAt)).toEqual(["Typed anew", "Typed"]);
  noticePerson("jonas");
});
