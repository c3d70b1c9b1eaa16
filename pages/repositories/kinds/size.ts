const units = ["KB", "MB", "GB", "TB"] as const;

/** A file's size as file managers tell it, in steps of a thousand. */
export function formatSizeDecimal(bytes: number | bigint | undefined): string {
  if (bytes === undefined) return "—";
  const size = Number(bytes);
  if (size < 1000) return `${size} B`;
  const decimalsOf = (unit: number): number => (unit === 0 ? 0 : 1);
  let value = size / 1000;
  let unit = 0;
  // What would read as a thousand of a unit is one of the next.
  while (unit < units.length - 1 && Number(value.toFixed(decimalsOf(unit))) >= 1000) {
    value /= 1000;
    unit += 1;
  }
  return `${value.toLocaleString(undefined, { maximumFractionDigits: decimalsOf(unit) })} ${units[unit]}`;
}
