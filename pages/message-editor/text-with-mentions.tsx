import type { ReactNode } from "react";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";
import { splitMentions } from "~/pages/base/mentions.ts";
import { withoutPiledMarks } from "~/pages/base/piled-marks.ts";
import { findWebAddresses, outsideAddress } from "~/pages/base/web-addresses.ts";
import { useScopedRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { WebIcon } from "~/pages/ui/icons.tsx";
import { MentionChip } from "./mention-chip.tsx";

/** A message's text as it was sent, with its mentions and web addresses. */
export function TextWithMentions({ text }: { readonly text: string }) {
  const repositoryId = useScopedRepositoryId();
  return splitMentions(withoutPiledMarks(text)).map((part, index) =>
    typeof part === "string" ? (
      linked(part, index)
    ) : index > 2 * drawingLimits.mentions ? (
      part.label
    ) : (
      // The same thing may be mentioned twice; the text never changes its order.
      // oxlint-disable-next-line react/no-array-index-key
      <MentionChip key={index} mention={part} repositoryId={repositoryId} />
    ),
  );
}

/** A word joiner keeps the globe on the line of its address. */
function linked(text: string, key: number): ReactNode {
  let end = 0;
  const parts = findWebAddresses(text).flatMap(({ from, to, href }) => {
    const before = text.slice(end, from);
    end = to;
    return [
      drawnText(before),
      <a
        key={`${key} ${from}`}
        href={href}
        title={outsideAddress(href)}
        target="_blank"
        rel="noopener noreferrer"
        className="work-link"
      >
        <span aria-hidden className="work-link-icon">
          <WebIcon />
          {"\u2060"}
        </span>
        {drawnText(text.slice(from, to))}
      </a>,
    ];
  });
  return [...parts, drawnText(text.slice(end))];
}
