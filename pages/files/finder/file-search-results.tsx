import { Code, ConnectError } from "@connectrpc/connect";
import { useInfiniteQuery } from "@tanstack/react-query";
import { type ReactNode, type RefObject, useMemo, useRef, useState } from "react";
import type { FileMatch, MediaMoment } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FileEntry, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { kitOfPath } from "~/pages/repositories/kinds/kit-paths.ts";
import { parentPath } from "~/pages/repositories/path-names.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { fileSearchQuery, momentSearchQuery, searchHitEntry } from "~/pages/repositories/search-queries.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import { SearchIcon } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { MoreButton } from "~/pages/ui/more-button.tsx";
import { FileMark } from "../pictures/file-preview.tsx";
import { useFinder } from "./finder-context.ts";
import { focusRow, indexAt, rowAt, rowAttributes, scrollerOf } from "./item-attributes.ts";
import { MomentCard } from "./moment-card.tsx";
import { MomentDialog } from "./moment-dialog.tsx";
import { useCurrentRow } from "./use-current-row.ts";
import { idOfHit, useOpenFound } from "./use-open-found.ts";

const fileDelayMs = 150;
const momentDelayMs = 600;
const mostRepositories = 200;

/** Files by their names, and moments inside photos and videos by what they show. */
export function FileSearchResults() {
  const workspaceId = useFinder((finder) => finder.workspaceId);
  const query = useFinder((finder) => finder.query);
  const entered = useFinder(({ state }) => state.search.entered === query);
  const places = useSearchedPlaces();
  const repositoryIds = places.slice(0, mostRepositories).map(({ repositoryId }) => repositoryId);
  const fileWords = useDebouncedValue(query, fileDelayMs, "");
  const lateWords = useDebouncedValue(query, momentDelayMs, "");
  const momentWords = entered ? query : lateWords;
  const files = useInfiniteQuery(fileSearchQuery(workspaceId, repositoryIds, fileWords));
  const moments = useInfiniteQuery(momentSearchQuery(workspaceId, repositoryIds, momentWords));
  const { open, opening } = useOpenFound(places, () => {
    void files.refetch();
    void moments.refetch();
  });
  const [selected, setSelected] = useState("");
  const [opened, setOpened] = useState<MediaMoment>();

  const hits = files.data?.pages.flatMap((page) => page.files) ?? [];
  const section = useRef<HTMLElement>(null);
  useCurrentRow(section, { part: "list", ids: hits.map(idOfHit), holderOf: scrollerOf });
  useHitKeys(section);
  // The service may find nothing in the first part of what it looks through.
  const hasMoreFiles = files.hasNextPage;
  const hasPlaces = places.length > 0;
  const isSearchingFiles =
    hasPlaces && !files.isError && (fileWords !== query || files.isPending || files.isPlaceholderData);
  const isSearchingMoments = hasPlaces && !moments.isError && (momentWords !== query || moments.isPending);
  const hasNoIndex = moments.error instanceof ConnectError && moments.error.code === Code.FailedPrecondition;
  const shown = isSearchingMoments ? [] : (moments.data?.pages.flatMap(({ results }) => results) ?? []);
  const isSearching = isSearchingFiles || isSearchingMoments;
  const detailOf = ({ repositoryId, path }: Pick<FileMatch, "repositoryId" | "path">): string =>
    [
      places.length > 1 && places.find((place) => place.repositoryId === repositoryId)?.name,
      kitOfPath(path) ? `in ${kitOfPath(path)?.name}` : parentPath(path).slice(1),
    ]
      .filter(Boolean)
      .join(" · ");
  const found = `Found ${countOf(hits.length, "file")}${hasNoIndex ? "" : ` and ${countOf(shown.length, "moment")}`}`;
  return (
    <section
      ref={section}
      aria-label="Search results"
      aria-busy={isSearching}
      className="grid grid-cols-1 gap-5 p-4"
    >
      <output className="sr-only">{isSearching ? "Searching" : found}</output>
      {files.isError && (
        <ErrorNotice variant="banner" retry={() => void files.refetch()} retryLabel="Search again">
          {errorText(files.error)}
        </ErrorNotice>
      )}
      {(hits.length > 0 || hasMoreFiles) && (
        <Group title="Files" busy={isSearchingFiles}>
          <ul>
            {hits.map((hit, index) => {
              const id = idOfHit(hit);
              const entry = searchHitEntry(workspaceId, hit);
              return (
                <li key={id}>
                  <FoundFile
                    file={entry}
                    repositoryId={hit.repositoryId}
                    detail={detailOf(hit)}
                    index={index}
                    isSelected={selected === id}
                    isOpening={opening === id}
                    onSelect={() => setSelected(id)}
                    onOpen={() => open(entry, hit.repositoryId)}
                  />
                </li>
              );
            })}
          </ul>
          {hasMoreFiles && (
            <More busy={files.isFetchingNextPage} onClick={() => void files.fetchNextPage()}>
              Show more files
            </More>
          )}
        </Group>
      )}
      {moments.isError && !hasNoIndex && (
        <ErrorNotice variant="banner" retry={() => void moments.refetch()} retryLabel="Search again">
          {errorText(moments.error)}
        </ErrorNotice>
      )}
      {shown.length > 0 && (
        <Group title="Matching moments">
          <div className="grid grid-cols-[repeat(auto-fill,minmax(min(220px,100%),1fr))] gap-3">
            {shown.map((moment) => (
              <MomentCard
                key={`${moment.repositoryId} ${moment.indexId} ${moment.segmentOrdinal} ${moment.path}`}
                workspaceId={workspaceId}
                moment={moment}
                detail={detailOf(moment)}
                onOpen={() => setOpened(moment)}
              />
            ))}
          </div>
          {moments.hasNextPage && (
            <More busy={moments.isFetchingNextPage} onClick={() => void moments.fetchNextPage()}>
              Show more moments
            </More>
          )}
        </Group>
      )}
      {isSearching && shown.length === 0 && (
        <p className="flex items-center gap-2 text-sm text-fg-secondary">
          <Spinner size="sm" />
          {hits.length > 0 ? "Looking inside photos and videos…" : "Searching…"}
        </p>
      )}
      {!isSearching &&
        hits.length + shown.length === 0 &&
        !hasMoreFiles &&
        !files.isError &&
        (!moments.isError || hasNoIndex) && (
          <EmptyState
            icon={SearchIcon}
            title="Nothing matches"
            description="Try other words, or fewer of them."
          />
        )}
      {opened && (
        <MomentDialog
          workspaceId={workspaceId}
          moment={opened}
          place={places.find(({ repositoryId }) => repositoryId === opened.repositoryId)?.name ?? "Finder"}
          detail={detailOf(opened)}
          onClose={() => setOpened(undefined)}
          onShow={() => {
            setOpened(undefined);
            open(placeholderFileEntry(workspaceId, opened.path), opened.repositoryId);
          }}
        />
      )}
    </section>
  );
}

interface FoundFileProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  /** Where it lies. */
  readonly detail: string;
  readonly index: number;
  readonly isSelected: boolean;
  readonly isOpening: boolean;
  readonly onSelect: () => void;
  readonly onOpen: () => void;
}

function FoundFile(props: FoundFileProps) {
  const { file, repositoryId, detail, index, isSelected, isOpening, onSelect, onOpen } = props;
  return (
    <button
      {...rowAttributes(index)}
      type="button"
      aria-pressed={isSelected}
      aria-busy={isOpening || undefined}
      onClick={onSelect}
      onDoubleClick={onOpen}
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        onOpen();
      }}
      className={cn(
        "film flex w-full items-center gap-3 rounded-lg px-2 py-1.5 text-start over:film-state-hover",
        "focus-visible:film-state-hover aria-pressed:film-state-selected",
      )}
    >
      <FileMark file={file} repositoryId={repositoryId} className="size-8" />
      <span className="min-w-0 flex-1">
        <MiddleTruncatedName name={entryDisplayName(file)} />
        <span className="block truncate text-meta">{detail}</span>
      </span>
      {isOpening && <Spinner size="sm" />}
    </button>
  );
}

/** The arrows lead from one file to the next. */
function useHitKeys(section: RefObject<HTMLElement | null>): void {
  const element = useFinder((finder) => finder.element);
  const step = (by: -1 | 1) => {
    const target = (): HTMLElement | undefined => {
      const at = indexAt(document.activeElement);
      return at === undefined ? undefined : rowAt(section.current!, at + by);
    };
    return { when: () => target() !== undefined, run: () => focusRow(target()!) };
  };
  useShortcuts("library", element, { "library.up": step(-1), "library.down": step(1) });
}

/** The place on screen is searched first. */
function useSearchedPlaces(): readonly FinderPlace[] {
  const places = useFinder((finder) => finder.places);
  const place = useFinder((finder) => finder.place);
  return useMemo(
    () => (place ? [place, ...places.filter(({ id }) => id !== place.id)] : places),
    [places, place],
  );
}

interface GroupProps {
  readonly title: string;
  readonly busy?: boolean;
  readonly children: ReactNode;
}

function Group({ title, busy = false, children }: GroupProps) {
  return (
    <div className="grid grid-cols-1 gap-2">
      <h3 className="flex items-center gap-2 text-group-label">
        {title}
        {busy && <Spinner size="sm" />}
      </h3>
      {children}
    </div>
  );
}

interface MoreProps {
  readonly busy: boolean;
  readonly onClick: () => void;
  readonly children: string;
}

function More({ busy, onClick, children }: MoreProps) {
  return (
    <MoreButton
      items="button"
      variant="quiet"
      size="sm"
      className="justify-self-start"
      pending={busy}
      onClick={onClick}
    >
      {children}
    </MoreButton>
  );
}
