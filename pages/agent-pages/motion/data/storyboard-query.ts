import { queryOptions, useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { listNodeHistory } from "~/pages/repositories/history.ts";
import { fetchBytes, openReadByPath } from "~/pages/repositories/open-read.ts";
import { selectorOf } from "~/pages/repositories/selectors.ts";
import { pieceDigest } from "./piece-page.ts";
import { parseStoryboard, type Storyboard } from "./storyboard.ts";

export interface StoryboardSheet extends Storyboard {
  readonly url: string;
}

export interface LoadedStoryboard extends StoryboardSheet {
  readonly image: HTMLImageElement;
}

const longestBytes = 4096;
const freshMs = 30_000;

/** The stills of a piece at a revision; null when there are none of just that page. Any length fits without one. */
export function storyboardQuery(
  source: RepositorySource | undefined,
  path: string,
  revision: string,
  duration?: number,
) {
  return queryOptions({
    queryKey: queryKeys.motionStoryboard(source?.repository.workspaceId, path, revision),
    enabled: source !== undefined && revision !== "" && duration !== 0,
    queryFn: ({ signal }) => fetchStoryboard(source!, path, revision, duration, signal),
    staleTime: freshMs,
    retry: false,
  });
}

async function fetchStoryboard(
  source: RepositorySource,
  path: string,
  revision: string,
  duration: number | undefined,
  signal: AbortSignal,
): Promise<StoryboardSheet | null> {
  const folder = `/${motionPieceFolder(path)}/check`;
  const facts = `${folder}/storyboard.json`;
  // The picture has to be of the same save as what describes it.
  const newest = (await listNodeHistory(source, facts, "", signal)).revisions[0]?.revisionId;
  if (!newest) return null;
  const at = selectorOf(source, newest);
  const { length, downloadUrl } = await openReadByPath(source.repository, at, facts, signal);
  if (length > longestBytes) return null;
  const value: unknown = await (await fetchBytes(downloadUrl, facts, signal)).json();
  const own = (value as Partial<Storyboard> | null)?.duration;
  const storyboard = parseStoryboard(value, duration ?? (typeof own === "number" ? own : -1));
  if (!storyboard || storyboard.page !== (await pieceDigest(source, path, revision))) return null;
  const sheet = await openReadByPath(source.repository, at, `${folder}/storyboard.jpg`, signal);
  return { ...storyboard, url: sheet.downloadUrl };
}

/** The stills, once their picture has loaded. */
export function useStoryboard(
  source: RepositorySource | undefined,
  path: string,
  revision: string,
  duration: number,
): LoadedStoryboard | undefined {
  const { data: sheet } = useQuery(storyboardQuery(source, path, revision, duration));
  const [loaded, setLoaded] = useState<LoadedStoryboard>();
  useEffect(() => {
    if (!sheet) return undefined;
    const leaving = new AbortController();
    const image = new Image();
    image.addEventListener("load", () => setLoaded({ ...sheet, image }), { signal: leaving.signal });
    image.src = sheet.url;
    // An earlier picture that comes late must not take the place of this one.
    return () => leaving.abort();
  }, [sheet]);
  return loaded && loaded.page === sheet?.page ? loaded : undefined;
}
