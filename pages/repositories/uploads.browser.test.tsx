import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { keepOnDisk, readDisk } from "~/pages/base/kept-on-disk.ts";
import { Toaster } from "~/pages/ui/toast.tsx";

const names = (...all: readonly string[]) => JSON.stringify({ names: all });

test("what was on its way when the page went down is told by the next one, once", async () => {
  render(<Toaster />);
  keepOnDisk("upload", () => undefined)(["files:film", names("Cup.png", "Plan.md")]);
  const { cancelUpload, startUpload } = await import("./uploads.ts");
  expect(await screen.findAllByText("Cup.png and Plan.md didn’t upload")).not.toEqual([]);
  expect(await readDisk("upload")).toEqual([]);

  const going = [{ name: "Kiln.mov" }, { name: "Cup.png" }];
  startUpload("files:film", going, ({ arrived }) => {
    arrived(going[0]!);
    return new Promise(() => undefined);
  });
  expect(await readDisk("upload")).toEqual([["files:film", names("Cup.png")]]);
  cancelUpload("files:film");
  expect(await readDisk("upload")).toEqual([]);
});
