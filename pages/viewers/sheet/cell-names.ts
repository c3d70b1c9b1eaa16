/*
 * Translates between cells counted from 0 and spreadsheet names, whose rows count from 1. Reading
 * goes from the sheet's name to the range to its single cells, and one bad part makes the whole
 * undefined.
 */
import { largestSheet } from "~/packages/agreed/limits.ts";
import { type Cell, cellCount, type Rectangle, rectangleOf } from "./cells.ts";

const letters = 26;

/** A to Z, then AA, AB and so on. */
export function columnName(index: number): string {
  const name = String.fromCodePoint(65 + (index % letters));
  // These letters have no zero, hence the - 1: 702 ends in A and leaves 27 - 1 = 26, which is AA,
  // so it is AAA.
  return index < letters ? name : columnName(Math.floor(index / letters) - 1) + name;
}

export function cellName({ row, column }: Cell): string {
  return `${columnName(column)}${row + 1}`;
}

/** "B2", or "B2:C3" for more than one cell. */
export function rangeLabel(rect: Rectangle): string {
  const start = cellName({ row: rect.top, column: rect.left });
  return cellCount(rect) === 1 ? start : `${start}:${cellName({ row: rect.bottom, column: rect.right })}`;
}

export function parseRange(text: string): Rectangle | undefined {
  const [start, end, ...rest] = text.trim().split(":").map(parseCell);
  // The end may be missing only if there is no colon: "B2" is one cell, "B2:" is nothing.
  if (!start || rest.length > 0 || (text.includes(":") && !end)) return undefined;
  return rectangleOf(start, end ?? start);
}

/** Reads a range that may name its sheet: "B2", "Costs!B2:C3" or "'Q1 ''24'!B2". */
export function parseSheetRange(
  text: string,
): { readonly sheet?: string; readonly rect: Rectangle } | undefined {
  const [, quoted, plain, range = ""] = /^(?:'((?:[^']|'')*)'!|([^'!]+)!)?([^!]*)$/.exec(text.trim()) ?? [];
  const rect = parseRange(range);
  const sheet = quoted?.replaceAll("''", "'") ?? plain;
  return rect && { ...(sheet !== undefined && { sheet }), rect };
}

function parseCell(text: string): Cell | undefined {
  const [, name, number] = /^\$?([a-z]{1,3})\$?([1-9]\d{0,6})$/i.exec(text) ?? [];
  if (!name) return undefined;
  const column = columnIndex(name);
  const row = Number(number) - 1;
  // The pattern alone lets too much through: XFE1 has the right form but lies beyond the last
  // column.
  return column < largestSheet.columns && row < largestSheet.rows ? { row, column } : undefined;
}

function columnIndex(name: string): number {
  // AB is 1 * 26 + 2 - 1 = 27.
  return (
    Array.from(name.toUpperCase()).reduce((sum, letter) => sum * letters + letter.charCodeAt(0) - 64, 0) - 1
  );
}
