/**
 * Compares builds and system versions part by part: 1.10 is above 1.9, and 2 equals 2.0.0. A part that isn't
 * a number decides nothing.
 */
export function compareVersions(left: string, right: string): -1 | 0 | 1 {
  const [ours, theirs] = [left.split("."), right.split(".")];
  for (let at = 0; at < Math.max(ours.length, theirs.length); at += 1) {
    const difference = part(ours[at]) - part(theirs[at]);
    if (difference < 0) return -1;
    if (difference > 0) return 1;
  }
  return 0;
}

function part(text = "0"): number {
  return /^\d+$/.test(text) ? Number(text) : Number.NaN;
}
