/*
 * Checks how a sheet is cut down to what is shown, how a selection grows over merged ranges, what
 * a search finds, and which documents are refused as grids. Most cases build a sheet with the
 * `sheet` helper and pass it through `shownSheet`, so they test the later steps on the same form
 * that the viewer uses.
 */
import { expect, test } from "vitest";
import { selectionRect } from "./cells.ts";
import { findCells, findPattern } from "./find-cells.ts";
import { parseGridRendition, type RenderedSheet } from "./grid-rendition.ts";
import { shownSheet } from "./shown-sheet.ts";

/**
 * The row count follows the cells given, or is 10 without any; `some` is spread last, so a case
 * can still state its own.
 */
const sheet = (some: Partial<RenderedSheet>): RenderedSheet => ({
  name: "Costs",
  rows: some.cells?.length ?? 10,
  columns: 5,
  cells: [],
  merges: [],
  ...some,
});
const rows = (count: number): readonly string[][] => Array.from({ length: count }, () => ["x"]);

// The first two cases differ only in `cut`, and so in whether the cells given limit the rows. In
// the third, every stated row is shown, yet the notice still has to say that there are more.
test.each([
  [{ rows: 20_000, cells: rows(3000) }, 5000, "Showing the first 5,000 of 20,000 rows"],
  [{ rows: 20_000, cells: rows(3000), cut: true }, 3000, "Showing the first 3,000 of 20,000 rows"],
  [{ rows: 30, cells: rows(30), cut: true }, 30, "Showing the first 30 rows; the file has more"],
  [
    { rows: 6000, columns: 300 },
    5000,
    "Showing the first 5,000 of 6,000 rows and the first 256 of 300 columns",
  ],
  [{ rows: 12 }, 12, ""],
])("a sheet shows what it can, and says what it leaves out", (some, shownRows, notice) => {
  expect(shownSheet(sheet(some))).toMatchObject({ rows: shownRows, limitNotice: notice });
});

test("a selection takes in merged ranges, and those that they lead to, unless it is of whole columns", () => {
  // Two of the five are dropped: "J1:K2" lies past the fifth column, and "nonsense" is no range.
  const { merges, ...size } = shownSheet(sheet({ merges: ["B2:C3", "C4:D4", "C3:C4", "J1:K2", "nonsense"] }));
  expect(merges).toHaveLength(3);
  const cell = (row: number, column: number) => ({ row, column });
  // A2:B2 touches B2:C3, whose corner leads to C3:C4, and that to C4:D4. The result is A2:D4,
  // counted from zero.
  expect(selectionRect(cell(1, 0), cell(1, 1), size, merges)).toEqual({
    top: 1,
    left: 0,
    bottom: 3,
    right: 3,
  });
  // All ten rows of column B are selected, so B2:C3 doesn't widen it.
  const column = { top: 0, left: 1, bottom: 9, right: 1 };
  expect(selectionRect(cell(0, 1), cell(9, 1), size, merges)).toEqual(column);
});

test("merged cells in a chain of thousands aren’t gone through for each of its links", () => {
  // Each link shares a row with the next. In order, a single pass can carry the selection down to
  // row 4000; in reverse, a pass gains only one row, and the expected 100 shows that growing stops
  // early.
  const links = Array.from({ length: 4000 }, (_, row) => ({ top: row, bottom: row + 1, left: 0, right: 1 }));
  const size = { rows: 5000, columns: 5 };
  const cell = { row: 0, column: 0 };
  expect(selectionRect(cell, cell, size, links).bottom).toBe(4000);
  expect(selectionRect(cell, cell, size, links.toReversed()).bottom).toBe(100);
});

test("a search takes every letter as it is written, in all that is shown", () => {
  const sheets = [
    shownSheet(
      sheet({
        cells: [
          ["axb", "A.B"],
          ["", "a.b c"],
        ],
      }),
    ),
    shownSheet(sheet({ cells: [["1", "2", "3", "4", "5", "a.b"]] })),
  ];
  // The dot has to be a dot, so "axb" is no match, while case doesn't matter. The "a.b" of the
  // second sheet stands in a sixth column, which isn't shown.
  expect(findCells(sheets, findPattern("a.b"))).toEqual([
    { sheet: 0, row: 0, column: 1 },
    { sheet: 0, row: 1, column: 1 },
  ]);
  expect(findCells([shownSheet(sheet({ rows: 6000, cells: rows(6000) }))], findPattern("x"))).toHaveLength(
    5000,
  );
});

test.each([
  { sheets: {} },
  { sheets: [{ ...sheet({}), rows: 1.5 }] },
  { sheets: [{ ...sheet({}), cells: [["a", 1]] }] },
  { sheets: [{ ...sheet({}), hiddenRows: [["1", "2"]] }] },
  { sheets: [{ ...sheet({}), formulas: null }] },
])("%o is no grid", (document) => {
  expect(() => parseGridRendition(document)).toThrow("The rendition is not a grid.");
});
