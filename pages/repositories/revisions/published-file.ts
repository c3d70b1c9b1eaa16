import { type QueryClient, queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { quietTries, untilAnswered } from "~/pages/api/repeat.ts";
import { patternOf } from "~/pages/base/file-types.ts";
import { isSvgPath } from "~/pages/base/media-kinds.ts";
import { msOf } from "~/pages/base/nanoseconds.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { projectBranchQuery, type RepositorySource } from "../branches.ts";
import { officeDocKind } from "../document-kinds.ts";
import { errorText, isExpiredRevision } from "../errors.ts";
import { readsFiles } from "../files-read.ts";
import { listNodeHistory } from "../history.ts";
import { selectorOf } from "../selectors.ts";
import { thumbnailQuery } from "../thumbnail-query.ts";
import { useThumbnail } from "../use-thumbnail.ts";
import type { PublishedAs } from "./published-as.ts";
import { readFileAt, type StoredFile } from "./stored-file.ts";

export interface PublishedFile extends StoredFile {
  /** Empty for the file as it is now. */
  readonly revisionId: string;
  /** What was meant is no longer kept, so this is the file as it is now. */
  readonly current: boolean;
}

export type PublishedState =
  | { readonly state: "waiting" | "loading"; readonly file?: undefined; readonly reason?: undefined }
  | { readonly state: "missing"; readonly file?: undefined; readonly reason: string }
  | {
      readonly state: "failed";
      readonly file?: undefined;
      readonly reason: string;
      /** Asks at once; what was lost is asked for again anyway. */
      readonly retry: () => void;
    }
  | { readonly state: "ready"; readonly file: PicturedFile; readonly reason?: undefined };

interface PicturedFile extends PublishedFile {
  /** The address of a small picture of it; nothing where there is none. */
  readonly thumbnail: string | undefined;
  /** Of a document; 0 for everything else. */
  readonly pages: number;
  /** Asks for a new address of this very content. A drawing has only that of its small picture. */
  readonly renew: (() => Promise<string>) | undefined;
}

/** Addresses hold for longer. */
const addressFreshMs = 5 * 60_000;
const lookAgainMs = 3000;
/** A file is saved a little later than it is said to be. */
const usualGraceMs = 5000;
const mostHistoryPages = 10;

interface ReadingOptions {
  readonly enabled?: boolean;
  /** How often to look again for what isn't there yet. */
  readonly retries?: number;
}

/** The one way to a file as it was shown, with its small picture as soon as the service has made it. */
export function usePublishedFile(
  workspaceId: string,
  published: PublishedAs | undefined,
  { enabled = true, retries = 0 }: ReadingOptions = {},
): PublishedState {
  const query = publishedFileQuery(workspaceId, published);
  const cache = useQueryClient();
  const { data, error, failureCount, failureReason, refetch } = useQuery({
    ...query,
    enabled: enabled && query.enabled,
    retry: (failures, reason) =>
      isGone(reason) ? failures < retries : untilAnswered.retry(failures, reason),
    retryDelay: (failures, reason) => (isGone(reason) ? lookAgainMs : untilAnswered.retryDelay(failures)),
  });
  const repository = { workspaceId, repoId: published?.repositoryId ?? "" };
  const { data: small } = useThumbnail(repository, data && hasPicture(data, published) ? data.contentId : "");
  if (!published?.publishedAt) return { state: "waiting" };
  const isDrawing = isSvgPath(published.path);
  if (data)
    return {
      state: "ready",
      file: {
        ...data,
        url: isDrawing ? (small?.url ?? "") : data.url,
        thumbhash: data.thumbhash.length > 0 ? data.thumbhash : (small?.thumbhash ?? data.thumbhash),
        width: data.width || (small?.width ?? 0),
        height: data.height || (small?.height ?? 0),
        thumbnail: small?.url || undefined,
        pages: small?.pages ?? 0,
        renew: isDrawing
          ? undefined
          : async () => {
              const { data: next } = await refetch();
              return next?.contentId === data.contentId ? next.url : data.url;
            },
      },
    };
  if (data === null) return { state: "missing", reason: "" };
  const isLost = failureCount > quietTries && !isGone(failureReason);
  const failure = error ?? (isLost ? failureReason : null);
  if (!failure) return { state: "loading" };
  const reason = errorText(failure);
  if (isGone(failure)) return { state: "missing", reason };
  const retry = (): void => void cache.cancelQueries({ queryKey: query.queryKey }).then(() => refetch());
  return { state: "failed", reason, retry };
}

const picturedPattern = patternOf("pictured");

/** The service makes a small picture of it, or has made one. */
function hasPicture({ thumbhash }: StoredFile, { path = "" }: Partial<PublishedAs> = {}): boolean {
  return thumbhash.length > 0 || picturedPattern.test(path) || officeDocKind(path) !== undefined;
}

export function publishedFileQuery(workspaceId: string, published: PublishedAs | undefined) {
  const { repositoryId: repoId = "", publishedAt = 0 } = published ?? {};
  // One answer serves all who ask for the file, however they write its path.
  const path = published?.path ? normalizeWorkspacePath(published.path) : "";
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `shown:${repoId}${versionKey(published)}`),
    queryFn: async ({ client, signal }): Promise<PublishedFile | null> => {
      const repository = { workspaceId, repoId };
      const read = async (revisionId: string, current = false): Promise<PublishedFile> => {
        const { branchId } = revisionId
          ? { branchId: "" }
          : await client.ensureQueryData(projectBranchQuery(repository));
        const file = await readFileAt(
          repository,
          selectorOf({ repository, branchId }, revisionId),
          path,
          signal,
        );
        // Waits for the file's small picture, so that both show at once. Without one, the file shows alone.
        if (hasPicture(file, published))
          await client.ensureQueryData(thumbnailQuery(repository, file.contentId)).catch(() => undefined);
        return { ...file, revisionId, current };
      };
      if (published!.newest) return read("");
      const revisionId = published!.revisionId || (await findRevision(client, workspaceId, published!));
      if (revisionId === undefined) return null;
      try {
        return await read(revisionId);
      } catch (error) {
        if (!revisionId || !isExpiredRevision(error)) throw error;
        return read("", true);
      }
    },
    ...(published?.newest && { meta: readsFiles(repoId, path, "content") }),
    enabled: workspaceId !== "" && repoId !== "" && path !== "" && publishedAt > 0,
    staleTime: addressFreshMs,
    // Another address for the same content would start a playing video anew.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    structuralSharing: false,
  });
}

/** Past versions stay as they are, each under a key of its own. */
function versionKey(published: PublishedAs | undefined): string {
  if (!published || published.newest) return "";
  return published.revisionId ? `@${published.revisionId}` : `:@${savedBy(published)}`;
}

/** The last moment at which what was shown may have been saved. */
function savedBy({ publishedAt, graceMs = usualGraceMs }: PublishedAs): number {
  return publishedAt + graceMs;
}

/** The newest version from before the file was shown; empty for a file without a history, nothing when all are newer. */
async function findRevision(
  client: QueryClient,
  workspaceId: string,
  published: PublishedAs,
): Promise<string | undefined> {
  const { repositoryId, path } = published;
  const repository = { workspaceId, repoId: repositoryId };
  const { branchId } = await client.ensureQueryData(projectBranchQuery(repository));
  const source: RepositorySource = { repository, branchId };
  let hasHistory = false;
  let pageToken = "";
  for (let page = 0; page < mostHistoryPages; page += 1) {
    const { revisions, nextPageToken } = await listNodeHistory(source, path, pageToken);
    hasHistory ||= revisions.length > 0;
    const found = revisions.find((revision) => msOf(revision.createdAtNs) <= savedBy(published));
    if (found) return found.revisionId;
    if (!nextPageToken) break;
    pageToken = nextPageToken;
  }
  return hasHistory ? undefined : "";
}

function isGone(error: unknown): boolean {
  return (
    isNotFound(error) || (error instanceof Error && /no longer available|not found/i.test(error.message))
  );
}
