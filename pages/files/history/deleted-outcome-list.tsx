/*
 * Presents outcome lines twice, as a list to read and as one text to be said aloud. Both stop at
 * the same limit and count the remainder, but only the list can be expanded.
 */
import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { countNoun, type OutcomeLine } from "./deleted-groups.ts";

const mostLines = 50;

export function DeletedOutcomeList({ lines }: { readonly lines: readonly OutcomeLine[] }) {
  const [isWhole, setWhole] = useState(false);
  // Zero or negative when everything fits, which hides the last row. With 53 lines it is 3, told
  // as "And 3 more items."
  const rest = lines.length - mostLines;
  return (
    <ul className="grid gap-1 text-sm text-fg-secondary">
      {lines.slice(0, isWhole ? undefined : mostLines).map(({ key, name, words }) => (
        <li key={key} className="wrap-anywhere">
          <strong className="font-medium text-fg">{name}</strong>: {words}
        </li>
      ))}
      {rest > 0 && (
        <li>
          {!isWhole && `And ${countNoun(rest, "more item", "more items")}. `}
          <Button variant="link" aria-expanded={isWhole} onClick={() => setWhole(!isWhole)}>
            {isWhole ? "Show fewer" : "Show all"}
          </Button>
        </li>
      )}
    </ul>
  );
}

/** The same as one text, to be said aloud. */
export function deletedOutcomeText(lines: readonly OutcomeLine[]): string {
  // The spoken text stays cut even when the list on screen is expanded, since it doesn't know that
  // state.
  const rest = lines.length - mostLines;
  return [
    ...lines.slice(0, mostLines).map(({ name, words }) => `${name}: ${words}`),
    ...(rest > 0 ? [`And ${countNoun(rest, "more item", "more items")}.`] : []),
  ].join(" ");
}
