const units = ["KB", "MB", "GB", "TB"] as const;

/** A file's size as file managers tell it, in steps of a thousand. */
export function formatSizeDecimal(bytes: number | bigint | undefined): string {
  if (bytes === undefined) return "—";
  const size = Number(bytes);
  if (size < 1000) return `${size} B`;
  let value = size / 1000;
  let unit = 0;
  while (unit < units.length - 1 && (unit === 0 ? Math.round(value) : value) >= 1000) {
    value /= 1000;
    unit += 1;
  }
  return `${value.toLocaleString(undefined, { maximumFractionDigits: unit === 0 ? 0 : 1 })} ${units[unit]}`;
}
