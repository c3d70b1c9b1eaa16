import { type QueryClient, queryOptions, useQuery } from "@tanstack/react-query";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { msOf } from "~/pages/base/nanoseconds.ts";
import { projectBranchQuery, type RepositorySource } from "../branches.ts";
import { errorText, isExpiredRevision } from "../errors.ts";
import { listNodeHistory } from "../history.ts";
import { selectorOf } from "../selectors.ts";
import { addressFreshMs, readFileAt, type StoredFile } from "./stored-file.ts";

/** A file as somebody was shown it. */
export interface PublishedAs {
  readonly repositoryId: string;
  readonly path: string;
  /** Empty when only the time is known. */
  readonly revisionId: string;
  /** When it was shown, in milliseconds since the epoch; 0 while it isn't saved. */
  readonly publishedAt: number;
  /** What counts is the file as it is now. */
  readonly newest: boolean;
}

export interface PublishedFile extends StoredFile {
  /** Empty for the file as it is now. */
  readonly revisionId: string;
  /** What was meant is no longer kept, so this is the file as it is now. */
  readonly current: boolean;
}

export type PublishedState =
  | { readonly state: "waiting" | "loading" | "missing"; readonly file?: undefined }
  | { readonly state: "failed"; readonly file?: undefined; readonly reason: string }
  | { readonly state: "ready"; readonly file: PublishedFile };

/** A file is saved a little later than it is said to be. */
const graceMs = 5000;
const mostHistoryPages = 10;

export function usePublishedFile(
  workspaceId: string,
  published: PublishedAs | undefined,
  enabled = true,
): PublishedState {
  const query = publishedFileQuery(workspaceId, published);
  const { data, error } = useQuery({ ...query, enabled: enabled && query.enabled });
  if (!published?.publishedAt) return { state: "waiting" };
  if (data) return { state: "ready", file: data };
  if (data === null) return { state: "missing" };
  if (!error) return { state: "loading" };
  return isGone(error) ? { state: "missing" } : { state: "failed", reason: errorText(error) };
}

export function publishedFileQuery(workspaceId: string, published: PublishedAs | undefined) {
  const { repositoryId: repoId = "", path = "", publishedAt = 0 } = published ?? {};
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
    enabled: workspaceId !== "" && repoId !== "" && path !== "" && publishedAt > 0,
    staleTime: addressFreshMs,
    // Another address for the same content would start a playing video anew.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    structuralSharing: false,
    retry: false,
  });
}

/** Past versions stay as they are; the "@" says so to whoever follows the repository's changes. */
function versionKey(published: PublishedAs | undefined): string {
  if (!published || published.newest) return "";
  return published.revisionId ? `@${published.revisionId}` : `:@${published.publishedAt}`;
}

/** The newest version from before the file was shown; empty for a file without a history, nothing when all are newer. */
async function findRevision(
  client: QueryClient,
  workspaceId: string,
  { repositoryId, path, publishedAt }: PublishedAs,
): Promise<string | undefined> {
  const repository = { workspaceId, repoId: repositoryId };
  const { branchId } = await client.ensureQueryData(projectBranchQuery(repository));
  const source: RepositorySource = { repository, branchId };
  let hasHistory = false;
  let pageToken = "";
  for (let page = 0; page < mostHistoryPages; page += 1) {
    const { revisions, nextPageToken } = await listNodeHistory(source, path, pageToken);
    hasHistory ||= revisions.length > 0;
    const found = revisions.find((revision) => msOf(revision.createdAtNs) <= publishedAt + graceMs);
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
