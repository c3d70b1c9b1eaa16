import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import "~/pages/ui/styles.css";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { useRef, useState } from "react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { TabStrip } from "./tab-strip.tsx";

const opened = ["files:", "/One.md", "/Two.md", "/Three.md", "/Four.md"];

const queries = new QueryClient();

function Strip({ width }: { readonly width: number }) {
  const strip = useRef<HTMLDivElement>(null);
  const [tabs, setTabs] = useState<readonly string[]>(opened);
  const [active, setActive] = useState("/One.md");
  return (
    <QueryClientProvider client={queries}>
      <TooltipProvider>
        <div style={{ width }}>
          <TabStrip
            strip={strip}
            workspaceId=""
            repositoryId=""
            tabs={tabs}
            active={active}
            isUnsaved={() => false}
            onSelect={setActive}
            onClose={(key) => setTabs((before) => before.filter((other) => other !== key))}
            onReorder={setTabs}
          >
            {null}
          </TabStrip>
        </div>
      </TooltipProvider>
    </QueryClientProvider>
  );
}

function open(width = 1000) {
  render(<Strip width={width} />);
  // The browser captures no pointer that it hasn't seen.
  document.querySelector("[data-tab-strip]")!.setPointerCapture = () => {};
}

const shown = () => screen.getAllByRole("tab").map((tab) => tab.textContent);
const tab = (name: string) => screen.getByRole("tab", { name });
const middleOf = (name: string) => {
  const { left, top, width } = tab(name).getBoundingClientRect();
  return { clientX: left + width / 2, clientY: top + 4 };
};
const mouse = { isPrimary: true, pointerId: 1, pointerType: "mouse", button: 0 };

/** Takes a tab to just behind the middle of another. */
async function drag(from: string, to: string, below = 0): Promise<void> {
  const target = middleOf(to);
  fireEvent.pointerDown(tab(from), { ...mouse, ...middleOf(from) });
  const place = { clientX: target.clientX + 40, clientY: target.clientY + below };
  fireEvent.pointerMove(window, { ...mouse, ...place });
  fireEvent.pointerMove(window, { ...mouse, ...place });
  await act(() => new Promise((resolve) => requestAnimationFrame(resolve)));
}

test("a tab is dragged to another place, unless the person thinks better of it", async () => {
  open();
  await drag("One.md", "Three.md");
  fireEvent.pointerUp(window, mouse);
  fireEvent.click(tab("Four.md"));
  await waitFor(() => expect(shown()).toEqual(["Finder", "Two.md", "Three.md", "One.md", "Four.md"]));
  expect(screen.getByText("Moved One.md to position 4 of 5.")).toBeTruthy();
  // The click that ended the drag chose nothing.
  expect(tab("One.md").getAttribute("aria-selected")).toBe("true");
  expect(document.querySelector("[data-reordering], [data-dragging]")).toBeNull();

  const before = shown();
  await drag("Two.md", "Four.md", 80);
  fireEvent.pointerUp(window, mouse);
  await waitFor(() => expect(document.querySelector("[data-dragging]")).toBeNull());
  await drag("Two.md", "Four.md");
  await userEvent.keyboard("{Escape}");
  fireEvent.pointerUp(window, mouse);
  await waitFor(() => expect(document.querySelector("[data-dragging]")).toBeNull());
  expect(shown()).toEqual(before);
});

test("a focused tab moves by its keys, and keeps the focus", async () => {
  open();
  tab("Two.md").focus();
  await userEvent.keyboard("{ControlOrMeta>}{Shift>}{ArrowLeft}{/Shift}{/ControlOrMeta}");
  expect(shown()).toEqual(["Finder", "Two.md", "One.md", "Three.md", "Four.md"]);
  expect(document.activeElement).toBe(tab("Two.md"));
});

test("tabs without room wait in a menu, and take the last place when they are picked", async () => {
  open(420);
  await waitFor(() => expect(shown()).toEqual(["Finder", "One.md", "Two.md"]));
  await userEvent.click(screen.getByRole("button", { name: "More tabs" }));
  await userEvent.click(await screen.findByRole("menuitem", { name: "Four.md" }));
  await waitFor(() => expect(shown()).toEqual(["Finder", "One.md", "Four.md"]));
  expect(tab("Four.md").getAttribute("aria-selected")).toBe("true");
});
