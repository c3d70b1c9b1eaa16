/*
 * Reads a repository and reduces the answer to whether its role reaches at least WRITER.
 */
import { queryOptions } from "@tanstack/react-query";
import { RepositoryRole } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { repositoryClient } from "~/pages/api/clients/repository.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { Repository } from "./branches.ts";

/** Whether the person may change a repository's files. */
export function canWriteQuery({ workspaceId, repoId }: Repository) {
  return queryOptions({
    queryKey: queryKeys.projectRepository(repoId),
    queryFn: ({ signal }) =>
      repositoryClient.getRepository({ repository: { workspaceId, repoId } }, { signal }),
    enabled: repoId !== "",
    // Roles are compared by their enum numbers, so every role numbered above WRITER passes too; an
    // answer without a repository counts as UNSPECIFIED.
    select: ({ repository }) => (repository?.role ?? RepositoryRole.UNSPECIFIED) >= RepositoryRole.WRITER,
  });
}
