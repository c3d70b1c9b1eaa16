import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { folderAttributes } from "./item-attributes.ts";
import { useFileDrags } from "./use-file-drags.ts";

const dragged = "/Film/Takes/One.mov";

function Folders({ onMove }: { readonly onMove: (paths: readonly string[], folder: string) => void }) {
  const drags = useFileDrags({
    repositoryId: "r",
    canDrag: () => true,
    itemsOf: ({ path }) => [path],
    canDrop: () => true,
    onMove,
  });
  return (
    <div {...drags.handlers} {...folderAttributes("/Film", drags.over)} data-testid="Film">
      <div {...folderAttributes("/Film/Takes", drags.over)}>Takes</div>
      <button draggable onDragStart={(event) => drags.start(event, placeholderFileEntry("w", dragged))}>
        One.mov
      </button>
    </div>
  );
}

test("a drop goes into the folder that was marked for it, past the one that holds the file already", async () => {
  const onMove = vi.fn();
  render(<Folders onMove={onMove} />);
  const dataTransfer = new DataTransfer();
  const drag = (type: string, on: HTMLElement) =>
    on.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  drag("dragstart", screen.getByRole("button"));
  const takes = screen.getByText("Takes");
  drag("dragover", takes);
  await expect.poll(() => screen.getByTestId("Film").hasAttribute("data-over")).toBe(true);
  drag("drop", takes);
  expect(onMove.mock.calls).toEqual([[[dragged], "/Film"]]);
  await expect.poll(() => screen.getByTestId("Film").hasAttribute("data-over")).toBe(false);
});
