import { useInfiniteQuery } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { InfoList, InfoRow } from "~/pages/repositories/kinds/info-list.tsx";
import { momentRange } from "~/pages/repositories/kinds/moment-range.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { MoreButton } from "~/pages/ui/more-button.tsx";
import { fileContextQuery, isIndexingOff } from "./file-context-query.ts";

interface MediaContextPanelProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
}

/** What the service knows of a picture or a video: its description, and what happens when. */
export function MediaContextPanel({ file, source }: MediaContextPanelProps) {
  const query = useInfiniteQuery(fileContextQuery(source, file));
  const { data, error, isLoading, hasNextPage, isFetchingNextPage, fetchNextPage } = query;
  const first = data?.pages[0];
  const summary = first?.context?.summary;
  const why = first?.index?.errorCode.replaceAll("_", " ").toLowerCase();
  const moments = (data?.pages ?? []).flatMap(({ context }) => context?.segments ?? []);
  const isExplained = isIndexingOff(error) || isNotFound(error);
  return (
    <section aria-label="Media context" className="grid gap-3">
      <h3 className="text-group-label">Media context</h3>
      <InfoList>
        {summary && <InfoRow label="Description" value={summary} />}
        {(!error || isExplained) && (
          <InfoRow
            label="Search"
            value={searchState({ error, isPending: file.pending, isLoading, status: first?.index?.status })}
          />
        )}
        {why && <InfoRow label="Why" value={why} />}
      </InfoList>
      {error && !isExplained && <ErrorNotice>{errorText(error)}</ErrorNotice>}
      <ul className="grid gap-2 empty:hidden">
        {moments
          .filter(({ endMs }) => endMs > 0n)
          .map((moment) => (
            <li key={moment.ordinal} className="grid gap-1 rounded-lg bg-fill p-3 text-sm wrap-anywhere">
              <span className="text-meta tabular-nums">{momentRange(moment)}</span>
              {moment.description}
              {moment.transcript && (
                <blockquote className="border-s-2 border-line ps-2 text-fg-secondary">
                  {moment.transcript}
                </blockquote>
              )}
            </li>
          ))}
      </ul>
      {hasNextPage && (
        <MoreButton
          variant="soft"
          size="xs"
          pending={isFetchingNextPage}
          onClick={() => void fetchNextPage()}
          className="justify-self-start"
        >
          More moments
        </MoreButton>
      )}
    </section>
  );
}

interface SearchFacts {
  readonly error: unknown;
  readonly isPending: boolean;
  readonly isLoading: boolean;
  readonly status: string | undefined;
}

const statusTexts: Readonly<Record<string, string>> = {
  ready: "Indexed",
  failed: "Indexing failed",
  queued: "Waiting to index",
  indexing: "Indexing…",
  excluded: "Not indexed",
};

/** Whether people find the file by what it shows. */
function searchState({ error, isPending, isLoading, status }: SearchFacts): string {
  if (isIndexingOff(error)) return "Indexing is off";
  if (isPending) return "Available after upload";
  if (isNotFound(error)) return "Not indexed yet";
  if (isLoading || status === undefined) return "Loading…";
  return Object.hasOwn(statusTexts, status) ? statusTexts[status]! : status;
}
