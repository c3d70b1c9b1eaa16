import { strFromU8, unzipSync } from "fflate";

/** How pages show a spreadsheet: its cells as text. */
type Grid = { readonly sheets: readonly Sheet[] };

type Sheet = {
  readonly name: string;
  readonly rows: number;
  readonly columns: number;
  readonly merges: readonly string[];
  readonly cells: readonly (readonly string[])[];
};

export function gridOfText(name: string, text: string, separator: string): Grid {
  return { sheets: [sheetOf(name.replace(/\.\w+$/, ""), parseRows(text, separator), [])] };
}

/** Reads the cells of an Excel workbook as they are stored; number formats are left aside. */
export function gridOfWorkbook(bytes: Uint8Array): Grid {
  const files = unzipSync(bytes);
  const read = (path: string) => (files[path] ? strFromU8(files[path]) : "");
  const shared = [...read("xl/sharedStrings.xml").matchAll(/<si>(.*?)<\/si>/gs)].map(([, item]) =>
    textOf(item!),
  );
  const names = [...read("xl/workbook.xml").matchAll(/<sheet\b[^>]*\bname="([^"]*)"/g)].map(([, name]) =>
    decoded(name!),
  );
  return {
    sheets: names.map((name, index) => {
      const xml = read(`xl/worksheets/sheet${index + 1}.xml`);
      const merges = [...xml.matchAll(/<mergeCell ref="([^"]+)"/g)].map(([, range]) => range!);
      return sheetOf(name, cellsOf(xml, shared), merges);
    }),
  };
}

function cellsOf(xml: string, shared: readonly string[]): string[][] {
  const rows: string[][] = [];
  for (const [, letters, number, attributes, body = ""] of xml.matchAll(
    /<c r="([A-Z]+)(\d+)"([^>]*?)(?:\/>|>(.*?)<\/c>)/gs,
  )) {
    const value = /<v>(.*?)<\/v>/s.exec(body)?.[1] ?? "";
    const column = Array.from(letters!).reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;
    const row = Number(number) - 1;
    while (rows.length <= row) rows.push([]);
    while (rows[row]!.length < column) rows[row]!.push("");
    rows[row]![column] = /t="s"/.test(attributes!)
      ? (shared[Number(value)] ?? "")
      : /t="inlineStr"/.test(attributes!)
        ? textOf(body)
        : decoded(value);
  }
  return rows;
}

function sheetOf(name: string, cells: readonly (readonly string[])[], merges: readonly string[]): Sheet {
  return { name, rows: cells.length, columns: Math.max(0, ...cells.map((row) => row.length)), merges, cells };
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

function textOf(xml: string): string {
  return [...xml.matchAll(/<t\b[^>]*>(.*?)<\/t>/gs)].map(([, text]) => decoded(text!)).join("");
}

function decoded(text: string): string {
  const named: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" };
  return text.replace(/&(\w+|#\d+);/g, (whole, name: string) =>
    name.startsWith("#") ? String.fromCodePoint(Number(name.slice(1))) : (named[name] ?? whole),
  );
}
