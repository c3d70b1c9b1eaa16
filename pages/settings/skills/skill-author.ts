import { queryOptions } from "@tanstack/react-query";
import type { OrganizationMember } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { listNodeHistory } from "~/pages/repositories/history.ts";

const mostPages = 5;

/** Who made a skill; the empty text when that lies too far back. */
export function skillAuthorQuery(source: RepositorySource | undefined, name: string) {
  const { workspaceId = "", repoId = "" } = source?.repository ?? {};
  return queryOptions({
    queryKey: queryKeys.skillLibrary(workspaceId, `${repoId}:author:${name}`),
    queryFn: ({ signal }) => (source ? findAuthor(source, `/Skills/${name}`, signal) : ""),
    enabled: source !== undefined,
    // Nobody else becomes its author, and finding them takes several calls: none of them goes out again.
    staleTime: "static",
    gcTime: Infinity,
    retry: false,
  });
}

/** "By Maya"; nothing for somebody who isn't in the organization. Author ids come without hyphens. */
export function skillAuthorText(
  authorId: string,
  userId: string,
  members: readonly Pick<OrganizationMember, "userId" | "name">[],
): string {
  const isAuthor = (id: string) => authorId !== "" && id.replaceAll("-", "") === authorId;
  if (isAuthor(userId)) return "By you";
  const [firstName] =
    members
      .find((member) => isAuthor(member.userId))
      ?.name.trim()
      .split(/\s+/) ?? [];
  return firstName ? `By ${firstName}` : "";
}

async function findAuthor(source: RepositorySource, path: string, signal: AbortSignal): Promise<string> {
  let pageToken = "";
  let author = "";
  for (let page = 0; page < mostPages; page++) {
    const { revisions, nextPageToken } = await listNodeHistory(source, path, pageToken, signal);
    // The last page may be empty.
    author = revisions.at(-1)?.authorId ?? author;
    if (!nextPageToken) return author;
    pageToken = nextPageToken;
  }
  return "";
}
