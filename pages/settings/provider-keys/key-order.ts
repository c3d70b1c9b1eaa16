/** Where a dragged row ends when it is dropped on a half of the row at `over`. */
export function dropPosition(from: number, over: number, isAfter: boolean): number {
  const gap = isAfter ? over + 1 : over;
  return gap > from ? gap - 1 : gap;
}

/**
 * The order of all keys after one of the shown ones has moved to another's position, or nothing when it stays.
 * Keys that aren't shown keep their places among the others.
 */
export function movedKeys(
  all: readonly string[],
  shown: readonly string[],
  from: number,
  to: number,
): readonly string[] | undefined {
  const [moved, target] = [shown[from], shown[to]];
  if (from === to || moved === undefined || target === undefined) return undefined;
  const others = all.filter((one) => one !== moved);
  return others.toSpliced(others.indexOf(target) + (to > from ? 1 : 0), 0, moved);
}

const ordinalRules = new Intl.PluralRules("en", { type: "ordinal" });
const endings: Partial<Record<Intl.LDMLPluralRule, string>> = { one: "st", two: "nd", few: "rd" };

/** "1st", "2nd", "11th". */
export function ordinalText(n: number): string {
  return `${n}${endings[ordinalRules.select(n)] ?? "th"}`;
}
