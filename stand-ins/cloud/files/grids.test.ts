import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import { gridOfText, gridOfWorkbook } from "./grids.ts";

/** A workbook of one sheet, whose cells may have the style 0. */
function workbook(format: string, ...rows: readonly string[]): Uint8Array {
  const files = {
    "xl/workbook.xml": '<sheet name="Costs"/>',
    "xl/styles.xml": `<numFmt numFmtId="170" formatCode="${format}"/><cellXfs><xf numFmtId="170"/></cellXfs>`,
    "xl/worksheets/sheet1.xml": rows.join(""),
  };
  return zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, strToU8(text)])));
}

const row = (number: number, cell: string) =>
  `<row r="${number}"><c r="A${number}" s="0"><v>1.5</v></c><c r="${cell}${number}"><v>2</v></c></row>`;

test("a workbook is read as far as a sheet can reach, and kept as far as it is shown", () => {
  const far = Array.from({ length: 5000 }, (_, index) => row(index + 1, "XFD"));
  const [sheet] = gridOfWorkbook(workbook("[$€-407]0.00", ...far)).sheets;
  expect(sheet).toMatchObject({ rows: 5000, columns: 16_384 });
  expect(sheet?.cells.at(-1)).toEqual(["€1.50"]);
  const [beyond] = gridOfWorkbook(workbook("[$".repeat(10_000), row(1, "ZZZZZZZZ"))).sheets;
  expect(beyond).toMatchObject({ columns: 1, cells: [["1.5"]] });
});

test("a table of many lines is read", () => {
  expect(gridOfText("Log.csv", "a,b\n".repeat(200_000), ",").sheets).toMatchObject([
    { rows: 200_000, columns: 2 },
  ]);
});
