import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { keepOnDisk, readDisk } from "~/pages/base/kept-on-disk.ts";
import { Toaster } from "~/pages/ui/toast.tsx";

const names = (...all: readonly string[]) => JSON.stringify({ names: all });

test("what hadn't arrived when the page went is told by the next one, once", async () => {
  render(<Toaster />);
  keepOnDisk("upload", () => undefined)(["files:film", names("Cup.png", "Plan.md")]);
  const { cancelUpload, startUpload } = await import("./uploads.ts");
  expect(await screen.findAllByText("Cup.png and Plan.md didn’t upload")).not.toEqual([]);
  expect(await readDisk("upload")).toEqual([]);

  const going = [{ name: "Kiln.mov" }, { name: "Cup.png" }];
  startUpload("files:film", going, async ({ arrived }) => {
    arrived(going[0]!);
    throw new Error("The storage is full.");
  });
  // Also once it has failed, since a picture that was pasted is nowhere else.
  expect(await screen.findAllByText("Cup.png didn’t upload")).not.toEqual([]);
  expect(await readDisk("upload")).toEqual([["files:film", names("Cup.png")]]);
  cancelUpload("files:film");
  expect(await readDisk("upload")).toEqual([]);
});
