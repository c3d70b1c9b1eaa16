/*
 * Checks column names in both directions, and that malformed texts or cells beyond the largest
 * sheet give undefined.
 */
import { expect, test } from "vitest";
import { cellName, columnName, parseSheetRange, rangeLabel } from "./cell-names.ts";

test.each([
  [0, "A"],
  [25, "Z"],
  [26, "AA"],
  [701, "ZZ"],
  [702, "AAA"],
])("column %i is called %s", (index, name) => {
  expect(columnName(index)).toBe(name);
  expect(parseSheetRange(`${name}1`)?.rect.left).toBe(index);
});

// Dollar signs, case, outer spaces and the order of the corners make no difference, and a doubled
// quote in a sheet's name is read as one.
test.each([
  ["$b$2", "B2", undefined],
  [" C3:a1 ", "A1:C3", undefined],
  ["'Q1 ''24'!B2:C3", "B2:C3", "Q1 '24"],
  ["Costs!XFD1048576", "XFD1048576", "Costs"],
])("%s leads to %s", (text, label, sheet) => {
  const found = parseSheetRange(text);
  expect(found && rangeLabel(found.rect)).toBe(label);
  expect(found?.sheet).toBe(sheet);
});

test.each(["", "A0", "A01", "XFE1", "A1048577", "A1:B2:C3", "A1:", ":B2", "It's!A1", "!A1", "A1!"])(
  "“%s” leads nowhere",
  (text) => expect(parseSheetRange(text)).toBeUndefined(),
);

test("a cell is called by its column and row", () => {
  expect(cellName({ row: 9, column: 27 })).toBe("AB10");
});
