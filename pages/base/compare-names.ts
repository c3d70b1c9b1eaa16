import { whenNeeded } from "./when-needed.ts";

const collator = whenNeeded(() => new Intl.Collator(undefined, { numeric: true }));

/** The order of names in lists: "Take 9" stands before "Take 10". */
export function compareNames(one: string, other: string): number {
  return collator().compare(one, other);
}
