import { attributesOf } from "./office-xml.ts";

/** Writes a number as its cell shows it. */
export type CellFormat = (value: number) => string;

/** The codes that workbooks name by number alone. */
const builtIn: Readonly<Record<string, string>> = {
  1: "0",
  2: "0.00",
  3: "#,##0",
  4: "#,##0.00",
  9: "0%",
  10: "0.00%",
  14: "d/m/yyyy",
  20: "h:mm",
  21: "h:mm:ss",
  22: "d/m/yyyy h:mm",
  37: "#,##0;(#,##0)",
  39: "#,##0.00;(#,##0.00)",
};

const dayMs = 86_400_000;
/** Day 0 of spreadsheets. */
const epoch = Date.UTC(1899, 11, 30);

/** In letters. What is longer is no format. */
const longestCode = 255;
/** No number is written with more. */
const mostDecimals = 20;

/** The formats of a workbook's cell styles, by the number that cells name them with. */
export function cellFormats(styles: string): readonly CellFormat[] {
  const formats = new Map(Object.entries(builtIn).map(([id, code]) => [id, formatOf(code)]));
  for (const [tag] of styles.matchAll(/<numFmt\b[^>]*>/g)) {
    const { numFmtId = "", formatCode = "" } = attributesOf(tag);
    if (formatCode.length <= longestCode) formats.set(numFmtId, formatOf(formatCode));
  }
  const cellStyles = /<cellXfs\b[^>]*>(.*?)<\/cellXfs>/s.exec(styles)?.[1] ?? "";
  return [...cellStyles.matchAll(/<xf\b[^>]*>/g)].map(
    ([tag]) => formats.get(attributesOf(tag)["numFmtId"] ?? "") ?? String,
  );
}

function formatOf(code: string): CellFormat {
  if (code === "General" || code === "@") return String;
  const [positive = "", negative] = code.split(";");
  if (/[ymdhs]/i.test(positive.replace(/"[^"]*"|\[[^\]]*\]/g, "")))
    return (value) => dateText(positive, value);
  const plain = numberFormat(positive);
  const below = negative === undefined ? (value: number) => `-${plain(value)}` : numberFormat(negative);
  return (value) => (value < 0 ? below(-value) : plain(value));
}

function numberFormat(code: string): CellFormat {
  const [before = "", digits = "", after = ""] = /^(.*?)([#0,.]+)(.*)$/s.exec(literal(code))?.slice(1) ?? [];
  const decimals = Math.min(mostDecimals, /\.(0*)/.exec(digits)?.[1]?.length ?? 0);
  const numbers = new Intl.NumberFormat("en-US", {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    useGrouping: digits.includes(","),
  });
  const scale = after.includes("%") ? 100 : 1;
  return (value) => before + numbers.format(value * scale) + after;
}

/** Quoted words, currencies and escaped signs stand for themselves. */
function literal(code: string): string {
  return code
    .replace(/\[\$([^\]-]*)(?:-[^\]]*)?\]/g, "$1")
    .replace(/"([^"]*)"/g, "$1")
    .replace(/\\(.)/g, "$1")
    .replace(/_./g, "");
}

function dateText(code: string, value: number): string {
  const date = new Date(epoch + Math.round(value * dayMs));
  const parts: Readonly<Record<string, number>> = {
    y: date.getUTCFullYear(),
    m: date.getUTCMonth() + 1,
    d: date.getUTCDate(),
    h: date.getUTCHours(),
    s: date.getUTCSeconds(),
  };
  return code.toLowerCase().replace(/y+|m+|d+|h+|s+/g, (part, at: number, whole: string) => {
    const isMinute =
      part.startsWith("m") && (whole.slice(0, at).endsWith("h:") || whole[at + part.length] === ":");
    const number = isMinute ? date.getUTCMinutes() : parts[part[0]!]!;
    return String(number).padStart(part.length, "0");
  });
}
