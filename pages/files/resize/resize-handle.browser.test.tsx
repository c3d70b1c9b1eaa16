import { fireEvent, render } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { usePanelWidth } from "./panel-width.ts";
import { isResizing, ResizeHandle, type ResizeLimits } from "./resize-handle.tsx";
import "~/pages/ui/styles.css";

const limits = { min: 200, max: 320, collapse: 150 };

function Panel({ onCollapse, floor }: { readonly onCollapse: () => void } & Pick<ResizeLimits, "floor">) {
  const { width = 248, keep } = usePanelWidth("test");
  const [drawn, setDrawn] = useState(width);
  return (
    <div data-testid="panel" style={{ position: "relative", height: 100, width: drawn }}>
      <ResizeHandle
        side="left"
        label="Resize"
        className="end-0"
        width={() => drawn}
        limits={() => ({ ...limits, ...(floor !== undefined && { floor }) })}
        apply={setDrawn}
        onCommit={(next) => {
          keep(next);
          setDrawn(next ?? 248);
        }}
        onCollapse={onCollapse}
      />
    </div>
  );
}

function open(floor?: number) {
  localStorage.removeItem("zumo.panel-width.test");
  const onCollapse = vi.fn();
  const { getByRole, getByTestId } = render(<Panel onCollapse={onCollapse} {...(floor && { floor })} />);
  const handle = getByRole("separator");
  // The browser captures no pointer that it hasn't seen.
  handle.setPointerCapture = () => {};
  const width = () => getByTestId("panel").offsetWidth;
  const drag = (...distances: readonly number[]) => {
    fireEvent.pointerDown(handle, { button: 0, clientX: 500 });
    const seen = distances.map((distance) => {
      fireEvent.pointerMove(handle, { clientX: 500 + distance });
      return width();
    });
    fireEvent.pointerUp(handle);
    return seen;
  };
  return { handle, width, drag, onCollapse, kept: () => localStorage.getItem("zumo.panel-width.test") };
}

test("a drag keeps within the limits, and lets a panel go that is made too narrow", () => {
  const { drag, width, kept, onCollapse } = open();
  expect(drag(500, -20, -80)).toEqual([320, 228, 200]);
  expect([width(), kept()]).toEqual([200, "200"]);
  expect(onCollapse).not.toHaveBeenCalled();
  drag(-90);
  expect([onCollapse.mock.calls.length, width(), kept(), isResizing()]).toEqual([1, 200, "200", false]);
});

test("a panel with a compact width follows the pointer down to it", () => {
  const { drag, width, kept, onCollapse } = open(80);
  expect(drag(-60, -240, -60)).toEqual([188, 80, 188]);
  expect([width(), kept(), onCollapse.mock.calls.length]).toEqual([200, "200", 0]);
});

test("keys resize too, and a double click forgets the width", async () => {
  const { handle, width, kept, onCollapse } = open(80);
  handle.focus();
  await userEvent.keyboard("{ArrowRight}");
  expect([width(), handle.getAttribute("aria-valuenow")]).toEqual([264, "264"]);
  await userEvent.keyboard("{Shift>}{ArrowRight}{/Shift}");
  expect(width()).toBe(320);
  await userEvent.keyboard("{Home}{ArrowLeft}");
  expect([width(), onCollapse.mock.calls.length]).toEqual([200, 1]);
  fireEvent.doubleClick(handle);
  expect([width(), kept()]).toEqual([248, null]);
});
