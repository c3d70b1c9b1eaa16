/*
 * Hands a result's file to the download code, together with its repository, its branch and the
 * revision that is shown.
 */
import type { QueryClient } from "@tanstack/react-query";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { downloadFile } from "~/pages/repositories/downloads.ts";
import { placeholderFileEntry, withAnyContent } from "~/pages/repositories/file-entry.ts";
import type { PublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import type { OnStart } from "~/pages/repositories/save-file.ts";
import { type ResultPlace, shownFileOf } from "./result-place.ts";
import type { TaskResult } from "./task-results.ts";

/** Saves a result as it is shown; a file that changed meanwhile is refused, until the person tries again. */
export async function saveResult(
  cache: QueryClient,
  place: ResultPlace,
  result: TaskResult,
  { contentId, revisionId }: PublishedFile,
  onStart: OnStart,
  isAgain: boolean,
): Promise<boolean> {
  const { workspaceId } = place;
  const { repositoryId, path } = shownFileOf(place, result);
  const repository = { workspaceId, repoId: repositoryId };
  // Takes the branch from the cache, or fetches it when it isn't there. If that fails the promise
  // rejects and no download begins.
  const { branchId } = await cache.ensureQueryData(projectBranchQuery(repository));
  // The entry carries the content id that was on show, which ties the first try to that content;
  // isAgain lifts this.
  const entry = placeholderFileEntry(workspaceId, path, contentId);
  return downloadFile({ repository, branchId }, isAgain ? withAnyContent(entry) : entry, revisionId, onStart);
}
