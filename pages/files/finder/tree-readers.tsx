import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useMemo } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { filesInPages } from "~/pages/repositories/directory.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { directoryEntryQuery, directoryPagesQuery } from "~/pages/repositories/queries.ts";
import { useFilesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { useRepositorySource } from "~/pages/repositories/use-repository-source.ts";
import { orderFiles } from "../listing/file-order.ts";
import { type FolderNode, placeKey, type TreeReading } from "./tree-nodes.ts";

/** What comes in later stands in its place, too. */
const byName = { kind: "all", sort: "name", reverse: false } as const;

interface ReaderProps {
  readonly workspaceId: string;
  readonly place: FinderPlace;
  /** Folders whose names begin with a dot show, too. */
  readonly hidden: boolean;
  /** Takes what is read, by its key, until there is nothing to be read any more. */
  readonly onRead: (key: string, reading: TreeReading | undefined) => void;
}

interface PlaceReaderProps extends ReaderProps {
  /** All that is open in the place. */
  readonly folders: readonly FolderNode[];
}

/** Reads what the tree shows of a place that is open. */
export function PlaceReader({ folders, ...reader }: PlaceReaderProps) {
  const { workspaceId, place, onRead } = reader;
  const { repositoryId } = place;
  useFilesKeeper(workspaceId, repositoryId);
  const { source, error, retry } = useRepositorySource(workspaceId, repositoryId);
  const root = useQuery(directoryEntryQuery(source, "/"));
  const failure = (!source && errorTextOf(error)) || (!root.data && errorTextOf(root.error)) || "";
  const readAgain = useEffectEvent(() => (error ? retry() : void root.refetch()));
  const key = placeKey(place);
  useEffect(() => {
    if (!failure) return undefined;
    onRead(key, { failure, isFetching: false, retry: () => readAgain() });
    return () => onRead(key, undefined);
  }, [failure, key, onRead]);
  return (
    <>
      {source && root.data && <FolderReader {...reader} source={source} folder={root.data} readKey={key} />}
      {source &&
        folders.map(({ key: readKey, folder }) =>
          folder ? (
            <FolderReader key={readKey} {...reader} source={source} folder={folder} readKey={readKey} />
          ) : null,
        )}
    </>
  );
}

interface FolderReaderProps extends ReaderProps {
  readonly source: RepositorySource;
  readonly folder: FileEntry;
  readonly readKey: string;
}

function FolderReader({ source, folder, hidden, readKey, onRead }: FolderReaderProps): null {
  const { data, error, isFetching, hasNextPage, refetch, fetchNextPage } = useInfiniteQuery(
    directoryPagesQuery(source, folder, hidden),
  );
  const files = useMemo(() => data && orderFiles(filesInPages(data.pages), byName), [data]);
  const failure = errorTextOf(error);
  useEffect(() => {
    onRead(readKey, {
      folder,
      files,
      failure,
      isFetching,
      more: hasNextPage ? () => void fetchNextPage() : undefined,
      retry: () => void refetch(),
    });
  }, [readKey, folder, files, failure, isFetching, hasNextPage, refetch, fetchNextPage, onRead]);
  useEffect(() => () => onRead(readKey, undefined), [readKey, onRead]);
  return null;
}

function errorTextOf(error: unknown): string {
  return error ? errorText(error) : "";
}
