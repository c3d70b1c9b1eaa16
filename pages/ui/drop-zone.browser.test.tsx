import { fireEvent, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { DropZone } from "./drop-zone.tsx";

test("a drop area stays marked while the file crosses what it holds, and takes the drop from the window", () => {
  const onDrop = vi.fn();
  const { getByText } = render(
    <DropZone onDrop={onDrop}>
      <p>Drop a skill here</p>
    </DropZone>,
  );
  const words = getByText("Drop a skill here");
  const area = words.parentElement!;
  const isMarked = () => area.dataset["over"] !== undefined;
  fireEvent.dragEnter(area);
  fireEvent.dragLeave(area, { relatedTarget: words });
  expect(isMarked()).toBe(true);
  fireEvent.dragLeave(area, { relatedTarget: document.body });
  expect(isMarked()).toBe(false);

  fireEvent.dragOver(words);
  const opensFile = fireEvent.drop(words, { dataTransfer: new DataTransfer() });
  expect([isMarked(), opensFile, onDrop.mock.calls.length]).toEqual([false, false, 1]);
});
