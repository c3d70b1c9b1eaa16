/** What a find has come to: nothing without a query. */
export type FindCount =
  | undefined
  | "reading"
  | {
      /** The current match; -1 for none. */
      readonly at: number;
      readonly total: number;
      /** There is more than was searched. */
      readonly more: boolean;
      /** What was searched, such as "100 pages". */
      readonly searched?: string;
    };

export function findCountText(found: FindCount): string {
  if (found === undefined) return "";
  if (found === "reading") return "…";
  const { at, total, more, searched } = found;
  if (total === 0) return more && searched ? `None in ${searched}` : "None";
  const count = `${total.toLocaleString()}${more ? "+" : ""}`;
  return at < 0 ? count : `${(at + 1).toLocaleString()} of ${count}`;
}
