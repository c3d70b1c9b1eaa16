/*
 * Fetches a document's text once per content and draws its first lines as a small sheet. The query
 * hands the answer to markdownTileLines, which already strips the markup and tells headings apart,
 * so the tile only styles what it gets. While there are no lines, whether still loading or failed,
 * the children stand in, or else an empty sheet with its badge or name.
 */
import { useQuery } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { KindBadge } from "./kind-badge.tsx";
import { markdownTileLines } from "./markdown-tile.ts";

interface MarkdownFileTileProps {
  readonly url: string;
  /**
   * The cached lines go by this alone: another url for the same content shows them without a new
   * fetch.
   */
  readonly contentId: string;
  /** Its name, where nothing else tells it. */
  readonly name?: string;
  readonly className?: string;
  /** Stands there until the lines are read. */
  readonly children?: ReactNode;
}

/** A document, shown as a sheet with its first lines. */
export function MarkdownFileTile({ url, contentId, name, className, children }: MarkdownFileTileProps) {
  const { data: lines } = useQuery({
    queryKey: queryKeys.textStart(contentId),
    queryFn: async ({ signal }) => {
      const answer = await fetch(url, { credentials: "omit", redirect: "error", signal });
      // A fetch resolves for a 404 too, and the words of the error page would otherwise be shown
      // as the document.
      if (!answer.ok) throw new Error("The file could not be read.");
      return markdownTileLines(await answer.text());
    },
    staleTime: Infinity,
    retry: false,
  });
  // A document with nothing but blank lines gives an empty list, which counts as read and shows an
  // empty sheet.
  if (!lines && children) return children;
  return (
    <span
      data-drag-picture
      className={cn("relative block overflow-hidden bg-card text-start shadow-ui-edge", className)}
    >
      <span aria-hidden className="block p-2 text-[7px]/[10px] text-fg-secondary">
        {lines?.map(({ text, isHeading }, index) => (
          <span
            // Lines never change their order, and the same one may stand twice.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            className={cn(
              "block truncate whitespace-pre",
              isHeading && "text-[9px]/[14px] font-semibold text-fg",
            )}
          >
            {text}
          </span>
        ))}
      </span>
      {name === undefined ? (
        <KindBadge>MD</KindBadge>
      ) : (
        <span className="absolute inset-x-px bottom-px rounded-b-2xl border-t border-line-subtle bg-card px-2 py-1.5 text-xs">
          <span title={name} className="line-clamp-2 wrap-anywhere">
            {name}
          </span>
        </span>
      )}
    </span>
  );
}
