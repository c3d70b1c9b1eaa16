import "~/pages/api/testing/engine.ts";
import { act, render, renderHook, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { Toaster } from "~/pages/ui/toast.tsx";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { fetchFileEntry } from "./nodes.ts";
import type { OnStart } from "./save-file.ts";
import { openFiles } from "./testing/open-files.ts";
import { useSaveFile } from "./use-save-file.ts";
import { useSaveFiles } from "./use-save-files.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();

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

test("who tries again after a file has changed gets it as it is now", async () => {
  const written: string[] = [];
  const file = {
    write: async (bytes: Uint8Array) => void written.push(new TextDecoder().decode(bytes)),
    close: async () => undefined,
    abort: async () => undefined,
  };
  vi.stubGlobal("showSaveFilePicker", async () => ({ createWritable: async () => file }));
  const source = await openFiles(cloud.origin);
  await writeTextFile(source, "/Plan.md", "Monday");
  const seen = await fetchFileEntry(source, "/Plan.md");
  await writeTextFile(source, "/Plan.md", "Tuesday");
  render(<Toaster />);
  const { result } = renderHook(() => useSaveFile(seen, source));
  act(() => result.current.save?.());
  await userEvent.click(await screen.findByText("Try again"));
  await vi.waitFor(() => expect(written).toEqual(["Tuesday"]));
});
