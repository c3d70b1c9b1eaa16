import { act, render, renderHook, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { Toaster } from "~/pages/ui/toast.tsx";
import { cancelUpload, startUpload, useUpload } from "./uploads.ts";
import { useSaveFiles } from "./use-save-files.ts";

test("a toast tells of a transfer that fails while its view is hidden, and only then", async () => {
  const place = "files:film";
  const { container } = render(<Toaster />);
  const view = { current: container };
  const { result } = renderHook(() => ({ upload: useUpload(place, view), saves: useSaveFiles({ view }) }));
  const fail = (name: string) =>
    act(async () => {
      startUpload(place, [{ name }], () => Promise.reject(new Error("Your storage is full.")));
      result.current.saves.save(name, () => Promise.reject(new Error(`No room for ${name}.`)));
    });
  await fail("Seen.mov");
  expect(result.current).toMatchObject({
    upload: { isRunning: false },
    saves: { saving: { state: "failed" } },
  });
  container.style.display = "none";
  await fail("Unseen.mov");
  await screen.findAllByText("Unseen.mov didn’t upload");
  await screen.findAllByText("No room for Unseen.mov");
  expect(screen.queryAllByText(/Seen\.mov/)).toEqual([]);
  cancelUpload(place);
});

test("what an upload says of itself holds no signs that reverse a file's name", () => {
  const place = "files:script";
  const { result } = renderHook(() => useUpload(place));
  const name = "Holiday\u202Egpj.exe";
  let tell = (_text: string): void => {};
  act(() =>
    startUpload(place, [{ name }], ({ progress }) => {
      tell = progress;
      return new Promise(() => {});
    }),
  );
  expect(result.current?.progress).toBe("Uploading Holidaygpj.exe…");
  act(() => tell(`Uploading ${name}… 45%`));
  expect(result.current?.progress).toBe("Uploading Holidaygpj.exe… 45%");
  act(() => cancelUpload(place));
});
