/*
 * Sums up the texts of a selection in one pass, then turns the totals into labelled lines in the
 * reader's number format. Empty texts count nowhere, and texts that aren't numbers only raise the
 * count.
 */
import { parseNumber } from "./shown-values.ts";

interface Statistics {
  /** Of the cells that hold anything. */
  readonly count: number;
  readonly numbers: number;
  readonly sum: number;
  readonly min: number;
  readonly max: number;
  /** All numbers are percentages. */
  readonly percent: boolean;
}

export function selectionStatistics(texts: Iterable<string>): Statistics {
  // Without any number, min and max stay infinite and must not be shown; listStatistics leaves
  // them out when numbers is 0.
  let [count, numbers, percents, sum, min, max] = [0, 0, 0, 0, Infinity, -Infinity];
  for (const text of texts) {
    if (text === "") continue;
    count += 1;
    const found = parseNumber(text);
    if (!found) continue;
    numbers += 1;
    if (found.percent) percents += 1;
    sum += found.value;
    min = Math.min(min, found.value);
    max = Math.max(max, found.value);
  }
  // One plain number among percentages is enough to drop the percent sign from all results.
  return { count, numbers, sum, min, max, percent: numbers > 0 && percents === numbers };
}

interface ListedStatistic {
  readonly key: "sum" | "average" | "min" | "max" | "count" | "numbers";
  readonly label: string;
  readonly value: string;
}

/** What a person is told of a selection. */
export function listStatistics(statistics: Statistics): readonly ListedStatistic[] {
  const { count, numbers, sum, min, max, percent } = statistics;
  // One filled cell has nothing to add up, however many empty ones are selected with it. With 2
  // and 4 among three filled cells, the sum is 6, the average 3, the count 3 and the count of
  // numbers 2.
  if (count < 2) return [];
  const shown = (value: number) =>
    value.toLocaleString(undefined, { maximumFractionDigits: 2 }) + (percent ? "%" : "");
  return [
    ...(numbers > 0
      ? ([
          { key: "sum", label: "Sum", value: shown(sum) },
          { key: "average", label: "Average", value: shown(sum / numbers) },
          { key: "min", label: "Min", value: shown(min) },
          { key: "max", label: "Max", value: shown(max) },
        ] as const)
      : []),
    { key: "count", label: "Count", value: count.toLocaleString() },
    { key: "numbers", label: "Count numbers", value: numbers.toLocaleString() },
  ];
}
