import { clamp } from "~/pages/base/clamp.ts";

/** Where a key leads among the options: one column goes round, a grid ends at its edges. */
export function nextOption(key: string, at: number, count: number, columns: number): number | undefined {
  if (key === "Home") return 0;
  if (key === "End") return count - 1;
  if (columns === 1) {
    if (key === "ArrowDown") return (at + 1) % count;
    return key === "ArrowUp" ? (at - 1 + count) % count : undefined;
  }
  const steps: Readonly<Record<string, number>> = {
    ArrowDown: columns,
    ArrowUp: -columns,
    ArrowRight: 1,
    ArrowLeft: -1,
  };
  const step = steps[key];
  return step === undefined ? undefined : clamp(at + step, 0, count - 1);
}
