import { queryOptions } from "@tanstack/react-query";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { isRecord } from "~/pages/base/records.ts";
import { RefusedBytes, untilRead } from "~/pages/repositories/open-read.ts";

/** A workbook as the service hands it to pages: the text of each cell as the cell shows it. */
export interface GridRendition {
  readonly sheets: readonly RenderedSheet[];
  /** The file has more sheets. */
  readonly cut?: boolean;
}

export interface RenderedSheet {
  readonly name: string;
  readonly rows: number;
  readonly columns: number;
  /** May stop before the sheet does, and each row before its end. */
  readonly cells: readonly (readonly string[])[];
  readonly merges: readonly string[];
  /** Runs of first and last, counting from 1. */
  readonly hiddenRows?: readonly (readonly number[])[];
  readonly hiddenColumns?: readonly (readonly number[])[];
  /** By the names of their cells. */
  readonly formulas?: Readonly<Record<string, string>>;
  /** The cells given stop before the sheet's end. */
  readonly cut?: boolean;
  readonly hidden?: boolean;
}

/** An address leads to the same workbook forever. */
export function renditionQuery(url: string, name: string) {
  return queryOptions({
    queryKey: queryKeys.rendition(url),
    queryFn: async ({ signal }) => {
      const answer = await fetch(url, { credentials: "omit", signal });
      if (!answer.ok) throw new RefusedBytes(`${name} couldn't be read.`);
      return parseGridRendition(await answer.json());
    },
    staleTime: Infinity,
    ...untilRead,
    // Comparing a hundred thousand cells with what was there before gains nothing.
    structuralSharing: false,
  });
}

export function parseGridRendition(document: unknown): GridRendition {
  if (!isGrid(document)) throw new Error("The rendition is not a grid.");
  return document;
}

export function isCsvOrTsvName(name: string): boolean {
  return /\.[ct]sv$/i.test(name);
}

function isGrid(value: unknown): value is GridRendition {
  return isRecord(value) && isListOf(value["sheets"], isSheet);
}

function isSheet(value: unknown): value is RenderedSheet {
  if (!isRecord(value)) return false;
  const { name, rows, columns, cells, merges, hiddenRows, hiddenColumns, formulas } = value;
  return (
    typeof name === "string" &&
    Number.isInteger(rows) &&
    Number.isInteger(columns) &&
    isListOf(merges, isText) &&
    (hiddenRows === undefined || isListOf(hiddenRows, isRun)) &&
    (hiddenColumns === undefined || isListOf(hiddenColumns, isRun)) &&
    (formulas === undefined || (isRecord(formulas) && Object.values(formulas).every(isText))) &&
    isListOf(cells, (row) => isListOf(row, isText))
  );
}

function isRun(value: unknown): value is readonly number[] {
  return isListOf(value, Number.isInteger);
}

function isText(value: unknown): value is string {
  return typeof value === "string";
}

function isListOf(value: unknown, isItem: (item: unknown) => boolean): boolean {
  return Array.isArray(value) && value.every(isItem);
}
