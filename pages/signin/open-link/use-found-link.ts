/*
 * Works out where a link leads from the cached workspaces and, for a file, from a search for its
 * repository. All queries run side by side on each render, and the checks after them turn their
 * state into one answer: a place, nowhere, still being read, or failed with a way to retry. A
 * place is given only when its workspace is in the list.
 */
import { useQuery, useQueryClient, type UseQueryResult } from "@tanstack/react-query";
import { useRouter } from "@tanstack/react-router";
import { sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { parseAppLink } from "~/pages/base/app-links.ts";
import { useWorkspaceViewLinks } from "~/pages/threads/tabs/home-view.ts";
import { fileLinkTarget, placeLinkTarget, resolveFileLink } from "./resolve.ts";

/** Where a link leads. As long as nobody knows, it is being read, or that has failed. */
type FoundLink =
  | {
      readonly is: "place";
      readonly workspace: string;
      readonly organizationId: string;
      readonly target: ReturnType<typeof placeLinkTarget | typeof fileLinkTarget>;
      /** The target as an address. */
      readonly href: string;
    }
  | { readonly is: "nowhere" | "being read" }
  | { readonly is: "failed"; readonly error: unknown; readonly retry: () => unknown };

export function useFoundLink(link: string): FoundLink {
  const router = useRouter();
  const queries = useQueryClient();
  const { data: session } = useQuery(sessionQuery);
  const list = useQuery(workspacesQuery);
  const workspaces = list.data?.workspaces;
  const parsed = parseAppLink(link);
  const fileLink = parsed && "file" in parsed ? parsed.file : undefined;
  // The search waits for the workspaces. It isn't retried by itself, so a failure shows at once,
  // and its result is dropped as soon as nobody uses it, so a later press searches anew.
  const file = useQuery({
    queryKey: queryKeys.linkFile(fileLink?.repo, fileLink?.path, fileLink?.node),
    queryFn: async () =>
      (await resolveFileLink(fileLink!, workspaces!)) ??
      // The person may have joined its organization since the list was read.
      resolveFileLink(fileLink!, (await queries.fetchQuery(workspacesQuery)).workspaces),
    enabled: !!fileLink && !!workspaces,
    retry: false,
    gcTime: 0,
  });
  const place = parsed && "place" in parsed ? parsed.place : undefined;
  // A place that names no workspace means the active one, while a file belongs to the workspace in
  // which it was found.
  const id = place ? (place.workspace ?? session?.activeWorkspaceId) : file.data?.workspace;
  const workspace = workspaces?.find((one) => one.id === id);
  // Hooks must run on every render, so this one comes before the early returns, even when there is
  // no workspace yet.
  const { view } = useWorkspaceViewLinks(workspace?.id ?? "");

  if (!parsed) return { is: "nowhere" };
  // Has to come before the check of the file: without workspaces that query is disabled, and a
  // query that isn't fetching would pass for a failed one.
  if (!workspaces) return unread(list);
  // Undefined means that the search has no answer yet; null means that it ended without finding
  // the file, which falls through to "nowhere".
  if (fileLink && file.data === undefined) return unread(file);
  if (!workspace) {
    // An older list knows what is there, but not what isn't.
    const isOld = list.isError || (list.isFetching && !list.isFetchedAfterMount);
    // Only a place that names its workspace can be missing because of an old list. A file search
    // that found nothing has already asked for the list a second time.
    return place?.workspace && isOld ? unread(list) : { is: "nowhere" };
  }
  const target = place
    ? placeLinkTarget(place, new Set(Object.keys(router.routesByPath)), view)
    : fileLinkTarget(file.data!, view);
  // Settings bring an address of their own; for the rest the router builds it from the route, its
  // parameters and the search.
  const href = ("href" in target && target.href) || router.buildLocation(target).href;
  return { is: "place", workspace: workspace.id, organizationId: workspace.organizationId, target, href };
}

/**
 * Fetching is checked first, so a retry after an error goes back to "being read" instead of
 * showing the old error.
 */
function unread({ isFetching, error, refetch }: UseQueryResult): FoundLink {
  return isFetching ? { is: "being read" } : { is: "failed", error, retry: refetch };
}
