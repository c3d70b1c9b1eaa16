/*
 * Turns parsed links into targets for the router. A file link is first traced to the workspace and
 * project that hold its repository, which may take several requests, and then becomes a view of
 * the file browser. A link to a place needs no request, as its own fields decide the target. Both
 * kinds use the view builder they are given, so that the side panel's remembered state is kept.
 */
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import type { FileLink, PlaceLink } from "~/pages/base/app-links.ts";
import { getMainBranch } from "~/pages/repositories/branches.ts";
import type { Browse } from "~/pages/repositories/browse-view.ts";
import { pathOfNode } from "~/pages/repositories/paths.ts";
import type { HomePanelSearch } from "~/pages/threads/tabs/home-search.ts";
import { filesPaneKey } from "~/pages/threads/tabs/home-search.ts";

/** A repository's place in the file browser. */
interface RepositoryPlace {
  readonly workspace: string;
  readonly project: string;
}

type ResolvedFile = RepositoryPlace & { readonly path: string };

/** The remembered side panel of a workspace, with one tab more. */
type ViewBuilder = (tab: string, browse: Browse) => HomePanelSearch;

const spacesPerPage = 50;

/** A remembered place shows wherever a link leaves a part of its own out. */
const nowhere = { project: undefined, folder: undefined, file: undefined };

/** Finds where the linked file is now; nothing when it lies in none of the person's workspaces. */
export async function resolveFileLink(
  { repo, path, node }: FileLink,
  workspaces: readonly Workspace[],
): Promise<ResolvedFile | null> {
  // The repository decides the workspace; the branch and the file are looked up only once that is
  // known.
  const place = await workspaceOfRepository(repo, workspaces);
  if (!place) return null;
  // A link without a node can only be followed by its path. With one, the node's present path
  // wins, so a moved file is still found, and the link's own path serves when the node has none.
  if (!node) return { ...place, path };
  const repository = { workspaceId: place.workspace, repoId: repo };
  const { branchId } = await getMainBranch(repository);
  return { ...place, path: (await pathOfNode({ repository, branchId }, node)) ?? path };
}

async function workspaceOfRepository(
  repo: string,
  workspaces: readonly Workspace[],
): Promise<RepositoryPlace | null> {
  // The list itself already names these two repositories, so all workspaces are checked for them
  // before the first request is sent.
  for (const { id, libraryRepositoryId, personalRepositoryId } of workspaces) {
    if (libraryRepositoryId === repo) return { workspace: id, project: "library" };
    if (personalRepositoryId === repo) return { workspace: id, project: "mine" };
  }
  // Asks one workspace after another and stops at the first match. Pages are read until one comes
  // without a token for the next: 120 spaces fill three pages of 50, and a match on the second
  // spares the third.
  for (const { id: workspaceId } of workspaces) {
    let pageToken = "";
    do {
      const page = await spaceClient.listSpaces({ workspaceId, pageToken, pageSize: spacesPerPage });
      const space = page.spaces.find(({ repositoryId }) => repositoryId === repo);
      if (space) return { workspace: workspaceId, project: space.id };
      pageToken = page.nextPageToken;
    } while (pageToken);
  }
  return null;
}

/**
 * The order of the checks decides when a link has several parts: a chat comes before a space, a
 * space before a panel, and a panel before settings. A link with none of them leads home.
 */
export function placeLinkTarget(place: PlaceLink, routePaths: ReadonlySet<string>, view: ViewBuilder) {
  if (place.chat) {
    const { approval, question } = place;
    return {
      to: "/sessions/$sessionId",
      params: { sessionId: place.task ?? place.chat },
      search: { ...(approval && { approval }), ...(question && { question }) },
    } as const;
  }
  if (place.space) return { to: "/", search: { space: place.space } } as const;
  if (place.panel === "tasks") return { to: "/sessions" } as const;
  if (place.panel === "files") return { to: "/", search: view(filesPaneKey, nowhere) } as const;
  // This address is put together at run time, so it travels as href, which useFoundLink takes as
  // it is.
  if (place.settings) return { to: "/", href: settingsPath(place.settings, routePaths) } as const;
  return { to: "/", search: {} } as const;
}

/** The longest part of the address that a page answers. */
function settingsPath(segments: readonly string[], routePaths: ReadonlySet<string>): string {
  // Drops segments from the end until a route matches. With only /settings/account known,
  // "account" and "keys" are tried as /settings/account/keys, then as /settings/account, which is
  // returned.
  for (let count = segments.length; count > 0; count -= 1) {
    const path = `/settings/${segments.slice(0, count).join("/")}`;
    if (routePaths.has(path)) return path;
  }
  return "/settings";
}

export function fileLinkTarget({ project, path }: ResolvedFile, view: ViewBuilder) {
  // A slash at the end marks a folder. "a/b/c.md" gives the folder "/a/b" and the file "a/b/c.md",
  // "a/b/" gives the same folder and no file, and "c.md" gives a file without a folder.
  const isFolder = path.endsWith("/");
  const names = path.split("/").filter(Boolean);
  const folders = isFolder ? names : names.slice(0, -1);
  const browse = {
    project,
    folder: folders.length ? `/${folders.join("/")}` : undefined,
    file: isFolder ? undefined : path,
  };
  return { to: "/", search: view(filesPaneKey, browse) } as const;
}
