import { act, render, renderHook, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { Toaster } from "~/pages/ui/toast.tsx";
import type { OnStart } from "./save-file.ts";
import { useSaveFiles } from "./use-save-files.ts";

/** A save that goes on when told. */
function slowSave() {
  let start: OnStart = () => {};
  let fail: (error: Error) => void = () => {};
  let finish = () => {};
  const run = (onStart: OnStart) =>
    new Promise<boolean>((resolve, reject) => {
      start = onStart;
      fail = reject;
      finish = () => resolve(true);
    });
  return {
    run,
    start: () => start(() => undefined),
    fail: (text: string) => fail(new Error(text)),
    finish: () => finish(),
  };
}

test("a save tells of its start while it runs, and of a failure also when its view is gone", async () => {
  render(<Toaster />);
  const { result, unmount } = renderHook(() => useSaveFiles());
  const film = slowSave();
  act(() => result.current.save("Film.mov", film.run));
  expect(result.current.saving).toEqual({ label: "Film.mov", state: "preparing" });
  act(film.start);
  expect(result.current.saving?.state).toBe("running");
  await screen.findAllByText("Download started for Film.mov");

  const notes = slowSave();
  act(() => result.current.save("Notes.md", notes.run));
  await act(async () => film.fail("The disk is full."));
  expect(result.current.saving).toMatchObject({ label: "Film.mov", state: "failed" });
  await act(async () => notes.finish());
  expect(result.current.saving).toMatchObject({ label: "Film.mov", state: "failed" });

  act(() => result.current.again());
  unmount();
  await act(async () => film.fail("The disk is gone."));
  await screen.findAllByText("The disk is gone");
});
