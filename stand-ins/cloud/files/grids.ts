import { unzipSync } from "fflate";
import { largestSheet, mostSheetColumns, mostSheetRows } from "~/packages/agreed/limits.ts";
import { cellFormats, type CellFormat } from "./cell-formats.ts";
import { attributesOf, textOf, unescaped } from "./office-xml.ts";

/** How pages show a spreadsheet: its cells as text. */
interface Grid {
  readonly sheets: readonly Sheet[];
}

interface Sheet {
  readonly name: string;
  readonly rows: number;
  readonly columns: number;
  readonly merges: readonly string[];
  readonly cells: readonly (readonly string[])[];
  /** Runs of first and last, counting from 1. */
  readonly hiddenRows?: readonly Run[];
  readonly hiddenColumns?: readonly Run[];
  readonly formulas?: Readonly<Record<string, string>>;
  /** There are more rows than these. */
  readonly cut?: boolean;
  readonly hidden?: boolean;
}

type Run = readonly [first: number, last: number];

export function gridOfText(name: string, text: string, separator: string): Grid {
  const cells = parseRows(text, separator);
  const columns = cells.reduce((most, row) => Math.max(most, row.length), 0);
  return {
    sheets: [{ name: name.replace(/\.\w+$/, ""), merges: [], rows: cells.length, columns, cells }],
  };
}

/** Reads the cells of an Excel workbook as they are shown there. */
export function gridOfWorkbook(bytes: Uint8Array): Grid {
  const files = unzipSync(bytes);
  const read = (path: string) => Buffer.from(files[path] ?? []).toString();
  const shared = [...read("xl/sharedStrings.xml").matchAll(/<si>(.*?)<\/si>/gs)].map(([, item]) =>
    textOf(item!),
  );
  const formats = cellFormats(read("xl/styles.xml"));
  return {
    sheets: [...read("xl/workbook.xml").matchAll(/<sheet\b[^>]*>/g)].map(([tag], index) => {
      const { name = "", state } = attributesOf(tag);
      const sheet = readSheet(read(`xl/worksheets/sheet${index + 1}.xml`), shared, formats);
      return { name, ...sheet, ...(state && state !== "visible" && { hidden: true }) };
    }),
  };
}

function readSheet(
  xml: string,
  shared: readonly string[],
  formats: readonly CellFormat[],
): Omit<Sheet, "name"> {
  const cells: string[][] = [];
  const formulas: Record<string, string> = {};
  const hiddenRows: Run[] = [];
  const lastRow = Number(/^<row\b[^>]*\br="(\d+)"/.exec(xml.slice(xml.lastIndexOf("<row")))?.[1] ?? 0);
  let columns = 0;
  for (const [, tag = "", body = ""] of xml.matchAll(/<row\b([^>]*?)(?:\/>|>(.*?)<\/row>)/gs)) {
    const number = Number(attributesOf(tag)["r"]);
    if (number > mostSheetRows) break;
    if (/\bhidden="1"/.test(tag)) hiddenRows.push([number, number]);
    while (cells.length < number) cells.push([]);
    const row = cells[number - 1]!;
    for (const [, letters = "", attributes = "", content = ""] of body.matchAll(
      /<c r="([A-Z]+)\d+"([^>]*?)(?:\/>|>(.*?)<\/c>)/gs,
    )) {
      const column = columnOf(letters);
      if (column > largestSheet.columns) continue;
      columns = Math.max(columns, column);
      if (column > mostSheetColumns) continue;
      while (row.length < column) row.push("");
      const type = /\bt="(\w+)"/.exec(attributes)?.[1] ?? "n";
      const style = Number(/\bs="(\d+)"/.exec(attributes)?.[1] ?? 0);
      const value = unescaped(/<v>(.*?)<\/v>/s.exec(content)?.[1] ?? "");
      row[column - 1] = shownValue(type, value, content, shared, formats[style]);
      const formula = content.startsWith("<f") && /<f\b[^>]*>(.*?)<\/f>/s.exec(content)?.[1];
      if (formula) formulas[letters + number] = `=${unescaped(formula)}`;
    }
  }
  const hiddenColumns = [...xml.matchAll(/<col\b[^>]*>/g)]
    .map(([tag]) => attributesOf(tag))
    .filter(({ hidden }) => hidden === "1")
    .map(({ min, max }): Run => [Number(min), Number(max)]);
  return {
    cells,
    rows: Math.min(largestSheet.rows, lastRow),
    columns,
    merges: [...xml.matchAll(/<mergeCell ref="([^"]+)"/g)].map(([, range]) => range!),
    ...(hiddenRows.length > 0 && { hiddenRows }),
    ...(hiddenColumns.length > 0 && { hiddenColumns }),
    ...(Object.keys(formulas).length > 0 && { formulas }),
    ...(lastRow > mostSheetRows && { cut: true }),
  };
}

function shownValue(
  type: string,
  value: string,
  content: string,
  shared: readonly string[],
  format: CellFormat | undefined,
): string {
  switch (type) {
    case "s":
      return shared[Number(value)] ?? "";
    case "inlineStr":
      return textOf(content);
    case "b":
      return value === "1" ? "TRUE" : "FALSE";
    case "n":
      return value === "" || !format ? value : format(Number(value));
    default:
      return value;
  }
}

function columnOf(letters: string): number {
  return Array.from(letters).reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);
}

/** Cells may be quoted; a quoted cell may hold separators, line breaks and doubled quotes. */
function parseRows(text: string, separator: string): string[][] {
  const rows: string[][] = [[]];
  const cell = new RegExp(`("(?:[^"]|"")*"|[^${separator}\\r\\n]*)(${separator}|\\r?\\n|$)`, "gy");
  while (cell.lastIndex < text.length) {
    const [, value = "", end = ""] = cell.exec(text) ?? [];
    rows.at(-1)!.push(value.startsWith('"') ? value.slice(1, -1).replaceAll('""', '"') : value);
    if (end !== separator && cell.lastIndex < text.length) rows.push([]);
    if (end === "") break;
  }
  return rows;
}
