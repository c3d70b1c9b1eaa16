/*
 * Drives the sheet grid in a real browser with keys, pointer, scrolling and clipboard, and checks
 * what a person would find: the label in the range box, the cells drawn, what is picked and what
 * is copied. All tests but the last render through one helper; the last goes through the viewer
 * with a filled query cache. In the long sheet a cell's text is its own name, so finding a cell by
 * name also proves its position. What scrolling brings in is drawn later, so checks after it wait.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, within } from "@testing-library/react";
import type { ComponentProps } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import "~/pages/ui/styles.css";
import { Toaster } from "~/pages/ui/toast.tsx";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { columnName } from "./cell-names.ts";
import { type RenderedSheet, renditionQuery } from "./grid-rendition.ts";
import { SheetGrid } from "./sheet-grid.tsx";
import { SpreadsheetViewer } from "./spreadsheet-viewer.tsx";

const rowCount = 2000;
const columnCount = 30;

/** Each cell holds its own name. */
const long: RenderedSheet = {
  name: "Long",
  rows: rowCount,
  columns: columnCount,
  cells: Array.from({ length: rowCount }, (_, row) =>
    Array.from({ length: columnCount }, (_unused, column) => `${columnName(column)}${row + 1}`),
  ),
  merges: ["B2:C3"],
  hiddenRows: [[6, 8]],
  hiddenColumns: [[5, 5]],
  formulas: { A2: "=1+1" },
};
/**
 * There are two rows but texts for just the first: A2 and B2 exist without a text.
 */
const short: RenderedSheet = { name: "Short", rows: 2, columns: 2, cells: [["1", "2"]], merges: [] };

beforeEach(() => page.viewport(900, 600));

/**
 * Props given here win over the defaults, as they are spread last. The fixed height gives the grid
 * something to scroll in, and the toaster shows the message after copying.
 */
function open(props: Partial<ComponentProps<typeof SheetGrid>> = {}) {
  render(
    <TooltipProvider>
      <div style={{ height: 560 }}>
        <SheetGrid name="Book.xlsx" rendition={{ sheets: [long, short] }} {...props} />
      </div>
      <Toaster />
    </TooltipProvider>,
  );
  return {
    grid: screen.getByRole("grid"),
    place: screen.getByRole<HTMLInputElement>("textbox", { name: "Cell or range" }),
  };
}

/**
 * Throws when the cell isn't drawn, so a check for absence needs queryByRole instead.
 */
const cell = (name: string) => screen.getByRole("gridcell", { name });

test("keys pass over hidden cells and leave a merged range as a whole", async () => {
  const { grid, place } = open();
  grid.focus();
  // Hidden ranges count from 1 and include both ends. [5, 5] hides E, so right of D2 comes F2; [6,
  // 8] hides rows 6 to 8, so four steps down from F2 pass F3, F4 and F5 and end at F9. End goes to
  // AD, the last of 30 columns.
  const steps = [
    ["{ArrowDown}", "A2"],
    ["{ArrowRight}", "B2:C3"],
    ["{ArrowRight}", "D2"],
    ["{ArrowRight}", "F2"],
    ["{ArrowDown>4/}", "F9"],
    ["{End}", "AD9"],
    ["{Home}", "A9"],
    ["{Shift>}{ArrowDown}{ArrowRight}{/Shift}", "A9:B10"],
  ] as const;
  for (const [keys, label] of steps) {
    await userEvent.keyboard(keys);
    // The keys stand on both sides so that a failure tells which step went wrong.
    expect([keys, place.value]).toEqual([keys, label]);
  }
});

test("only what can be seen is drawn, wherever the sheet is scrolled to", async () => {
  const { grid, place } = open();
  // Rows are 24 pixels high and three are hidden, so row 1004 begins at 24,000 pixels, with T1010
  // a few rows below.
  grid.scrollTo({ top: 24_000, left: 1500 });
  await vi.waitFor(() => expect(cell("T1010")).toBeVisible());
  expect(within(grid).getAllByRole("gridcell").length).toBeLessThan(1200);
  // Typed, it is brought into view
  await userEvent.fill(place, "short!B2");
  await userEvent.keyboard("{Enter}");
  expect(screen.getByRole("tab", { name: "Short" })).toHaveAttribute("aria-selected", "true");
  expect(grid.scrollTop).toBe(0);
});

test("a typed place among hidden rows brings them out, and one that isn't there is refused", async () => {
  const { place } = open();
  await userEvent.fill(place, "XFE1");
  await userEvent.keyboard("{Enter}");
  expect(place).toHaveAttribute("aria-invalid", "true");
  await userEvent.fill(place, "C7");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(cell("C7")).toBeVisible());
  expect(screen.getByRole("button", { name: "Leave hidden rows and columns hidden" })).toBeVisible();
});

test("cells dragged over are picked and copied without what is hidden", async () => {
  const onPick = vi.fn();
  const { grid } = open({ onPick });
  await userEvent.dragAndDrop(cell("D4"), cell("F9"));
  // Rectangles count from 0 and include both ends: D4 to F9 is rows 3 to 8 and columns 3 to 5.
  // Hidden cells still belong to the rectangle; copying leaves them out.
  expect(onPick).toHaveBeenLastCalledWith("Long", { top: 3, left: 3, bottom: 8, right: 5 });
  const data = new DataTransfer();
  // It has to bubble, as the listener is on the document. Rows 4, 5 and 9 by columns D and F make
  // 6 cells.
  grid.dispatchEvent(new ClipboardEvent("copy", { clipboardData: data, bubbles: true, cancelable: true }));
  expect(data.getData("text/plain")).toBe("D4\tF4\nD5\tF5\nD9\tF9");
  expect(data.getData("text/html")).toContain("<tr><td>D9</td><td>F9</td></tr>");
  expect(await screen.findByText("Copied 6 cells")).toBeVisible();
});

test("what is picked are the cells under the pointer as it lets go, drawn or not", () => {
  const onPick = vi.fn();
  const { grid } = open({ onPick });
  const press = (type: string, name: string, pointerType: string) => {
    const { x, y, width, height } = cell(name).getBoundingClientRect();
    const place = { clientX: x + width / 2, clientY: y + height / 2 };
    grid.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, pointerType, ...place }));
  };
  // All in one go, before anything can be drawn.
  grid.setPointerCapture = () => undefined;
  // The real setPointerCapture throws for a pointer that isn't active, as a made-up one isn't,
  // hence the empty function. The pointer passes C4 but lets go at D3, so column C must not remain
  // in the result.
  press("pointerdown", "D4", "mouse");
  press("pointermove", "C4", "mouse");
  press("pointermove", "D3", "mouse");
  press("pointerup", "D3", "mouse");
  expect(onPick).toHaveBeenLastCalledWith("Long", { top: 2, left: 3, bottom: 3, right: 3 });
  press("pointerdown", "F9", "touch");
  press("pointerup", "F9", "touch");
  expect(onPick).toHaveBeenLastCalledWith("Long", { top: 8, left: 5, bottom: 8, right: 5 });
});

test("frozen rows and columns stay while the rest scrolls", async () => {
  const { grid } = open();
  await userEvent.click(cell("B4"), { button: "right" });
  await userEvent.click(screen.getByRole("menuitem", { name: "Freeze up to row 3 and column A" }));
  grid.scrollTo({ top: 12_000, left: 800 });
  await vi.waitFor(() => expect(cell("A505")).toBeVisible());
  const { left, top } = grid.getBoundingClientRect();
  const corner = cell("A1").getBoundingClientRect();
  // A1 stays right behind the row numbers, 48 pixels wide, and below the column letters, 24 pixels
  // high.
  expect([corner.left - left, corner.top - top]).toEqual([48, 24]);
});

test("a search leads from match to match through all sheets, and can leave out all other rows", async () => {
  const { grid, place } = open({ name: "Book.xlsx" });
  grid.focus();
  await userEvent.keyboard("{ControlOrMeta>}f{/ControlOrMeta}");
  await userEvent.keyboard("d19");
  // Case doesn't matter, and AD matches as well as D: rows 19, 190 to 199 and 1900 to 1999 are
  // 111, times two columns 222.
  await vi.waitFor(() => expect(screen.getByText("222")).toBeVisible());
  await userEvent.keyboard("{Enter}{Enter}");
  expect(place.value).toBe("AD19");
  // Two steps back from AD19 lead to D19 and then round to the last match.
  await userEvent.keyboard("{Shift>}{Enter}{Enter}{/Shift}");
  expect(place.value).toBe("AD1999");
  const options = screen.getByRole("button", { name: "Find options" });
  await userEvent.click(options);
  await userEvent.click(screen.getByRole("menuitemcheckbox", { name: "Matching rows only" }));
  grid.scrollTo({ top: 0, left: 0 });
  await vi.waitFor(() => expect(cell("A190")).toBeVisible());
  expect(screen.queryByRole("gridcell", { name: "A1" })).toBeNull();
  // While the menu fades away, it still has the keys.
  await vi.waitFor(() => expect(options).toHaveFocus());
  await userEvent.keyboard("{Escape}");
  await vi.waitFor(() => expect(cell("A1")).toBeVisible());
  expect(grid).toHaveFocus();
});

test("in a thin panel, the search has room for its words and can be closed", async () => {
  await page.viewport(320, 600);
  open().grid.focus();
  await userEvent.keyboard("{ControlOrMeta>}f{/ControlOrMeta}");
  const close = screen.getByRole("button", { name: "Close find" });
  await expect.poll(() => close.getBoundingClientRect().right).toBeLessThan(320);
  await expect.poll(() => screen.getByRole("searchbox").offsetWidth).toBeGreaterThan(80);
});

test("a plain table has no tabs, and its first row stays", () => {
  open({ name: "Book.csv" });
  expect(screen.queryByRole("tablist")).toBeNull();
  const header = cell("A1").closest<HTMLElement>(".sticky")!;
  // 24 pixels for the letters, 24 for the first row, and one more.
  expect(header.offsetHeight).toBe(49);
});

test("a cell that holds a whole book doesn't hold up the others", () => {
  // A million characters in A1, which is also the active cell: the text would stand both in the
  // grid and in the line over it if it weren't cut.
  const book = { ...short, cells: [["word ".repeat(200_000), "2"]] };
  open({ rendition: { sheets: [book] } });
  expect(cell("2")).toBeVisible();
  expect(document.body.textContent.length).toBeLessThan(40_000);
});

test("the place in a workbook stays when its address gets a new token", async () => {
  const cache = new QueryClient();
  // Stored under the address without a token, while the viewer gets one with it. The tab is looked
  // for right after rendering, so the viewer has to find this entry at once, whatever the token.
  cache.setQueryData(renditionQuery("/book", "Book.xlsx").queryKey, { sheets: [long, short] });
  const viewer = (token: string) => (
    <QueryClientProvider client={cache}>
      <TooltipProvider>
        <div style={{ height: 560 }}>
          <SpreadsheetViewer url={`/book?token=${token}`} name="Book.xlsx" />
        </div>
      </TooltipProvider>
    </QueryClientProvider>
  );
  const { rerender } = render(viewer("first"));
  await userEvent.click(screen.getByRole("tab", { name: "Short" }));
  rerender(viewer("second"));
  expect(screen.getByRole("tab", { name: "Short" })).toHaveAttribute("aria-selected", "true");
});
