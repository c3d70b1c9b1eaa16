/*
 * Gathers what the views of one skill show from several cached queries: the main branch, the two
 * text files, the service's listing, the places and the right to write. The branch comes first,
 * since files are read through the source made from it. A missing SKILL.md then sets off a look at
 * the folder, which tells a skill without instructions from one that is gone. The listing runs
 * independently and brings the summary and the service's complaint.
 */
import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import type { Skill, SkillDiagnostic } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { contextClient } from "~/pages/api/clients/context.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/repositories/branches.ts";
import { readsFiles } from "~/pages/repositories/files-read.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import { directoryEntryQuery } from "~/pages/repositories/queries.ts";
import { canWriteQuery } from "~/pages/repositories/repository-role.ts";
import { skillManifestName } from "~/pages/repositories/skill-paths.ts";
import { useFilesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { readTextFile, type TextRead } from "~/pages/repositories/text-file.ts";
import { type SkillPlace, useSkillPlaces } from "./skill-places.ts";
import { skillLibraryQuery } from "./skill-queries.ts";

/** Everything that the views of one skill show. */
export interface SkillData {
  readonly workspace: Workspace | undefined;
  readonly place: SkillPlace | undefined;
  /** Known once the main branch is. */
  readonly source: RepositorySource | undefined;
  /** Of its folder. */
  readonly path: string;
  readonly name: string;
  /**
   * True as long as there is no source, which includes a branch request that failed; failure is
   * set as well in that case.
   */
  readonly isLoading: boolean;
  /** Its folder was deleted or moved. */
  readonly isGone: boolean;
  /** Why the skill can't be read. */
  readonly failure:
    | { readonly error: Error; readonly retry: () => unknown; readonly retrying: boolean }
    | undefined;
  /** Null without a SKILL.md, and undefined before it was looked for. */
  readonly instructions: TextRead | null | undefined;
  readonly instructionsPath: string;
  /** What could be asked of it, one in each item of a list. */
  readonly prompts: string;
  readonly summary: Skill | undefined;
  /** Why the service can't make sense of the SKILL.md. */
  readonly problem: SkillDiagnostic | undefined;
  /**
   * Tells "may not edit" from "not known yet", as canEdit is false in both. A role request that
   * failed counts as known.
   */
  readonly roleKnown: boolean;
  readonly canEdit: boolean;
}

/**
 * The path is the skill's folder, such as "/Skills/takes". The name is its last part, and the
 * files are looked for right inside it.
 */
export function useSkill(workspaceId: string, repositoryId: string, path: string): SkillData {
  const queries = useQueryClient();
  const { data: workspace } = useQuery({
    ...workspacesQuery,
    select: ({ workspaces }) => workspaces.find(({ id }) => id === workspaceId),
  });
  const { places } = useSkillPlaces(workspace);
  const repository = { workspaceId, repoId: repositoryId };
  useFilesKeeper(workspaceId, repositoryId);
  const branch = useQuery(projectBranchQuery(repository));
  const source = branch.data && { repository, branchId: branch.data.branchId };
  const canWrite = useQuery(canWriteQuery(repository));
  const name = baseName(path);
  const instructionsPath = `${path}/${skillManifestName}`;
  const instructions = useQuery(skillTextQuery(source, instructionsPath));
  // Asked just when the SKILL.md is known to be missing. Before the source is there, instructions
  // are undefined rather than null, so this waits too.
  const folder = useQuery({ ...directoryEntryQuery(source, path), enabled: instructions.data === null });
  // Another error, such as a lost connection, doesn't make the skill gone. The check on
  // instructions matters as well, because an old folder error may linger after the file is back.
  const isGone = instructions.data === null && isNotFound(folder.error);
  const prompts = useQuery({ ...skillTextQuery(source, `${path}/prompts.md`), retry: false });
  // Requests the repository's whole listing, but caches it under this SKILL.md's path, apart from
  // the library's entry.
  const listed = useQuery({
    queryKey: queryKeys.files(workspaceId, "path", instructionsPath, `skills:${repositoryId}`),
    queryFn: ({ signal }) => contextClient.listSkills({ workspaceId, repositoryId }, { signal }),
    meta: readsFiles(repositoryId, instructionsPath, "content"),
    enabled: repositoryId !== "",
    // What the library has already loaded fills in until the answer comes, so a skill opened from
    // its card has its summary at once and isn't held as loading by this query. The request is
    // still sent.
    placeholderData: () => queries.getQueryData(skillLibraryQuery(workspaceId, repositoryId).queryKey),
  });
  // Upper and lower case are ignored, so a complaint about "/Skills/takes/skill.md" is found as
  // well.
  const problem = listed.data?.diagnostics.find(
    (one) => one.code === "invalid_skill" && one.path.toLowerCase() === instructionsPath.toLowerCase(),
  );
  // The branch goes first, since nothing can be read without it. With a known problem, a failed
  // read of the instructions isn't reported, as the problem already says what is wrong. Failures
  // of the prompts, the listing or the role don't appear here; those values fall back to empty,
  // undefined or false.
  const failed = [branch, ...(problem ? [] : [instructions])].find(({ isError }) => isError);
  return {
    workspace,
    place: places.find((place) => place.repositoryId === repositoryId),
    source,
    path,
    name,
    isLoading:
      !source ||
      (instructions.isPending && !problem) ||
      listed.isLoading ||
      prompts.isLoading ||
      folder.isLoading,
    isGone,
    failure: failed?.error
      ? { error: failed.error, retry: failed.refetch, retrying: failed.isFetching }
      : undefined,
    instructions: instructions.data,
    instructionsPath,
    prompts: prompts.data?.text ?? "",
    summary: listed.data?.skills.find((skill) => skill.name === name),
    problem,
    roleKnown: !canWrite.isPending,
    canEdit: canWrite.data === true && !isGone,
  };
}

/** The skill has instructions that can't be used as they are. */
export function isSkillUnreadable({ problem, instructions }: SkillData): boolean {
  // Without a SKILL.md there is nothing to mend, so a leftover problem doesn't count. Instructions
  // still undefined do count, because the service's word is enough.
  return problem !== undefined && instructions !== null;
}

/**
 * Used for both SKILL.md and prompts.md. The key holds workspace, path and repository, so files
 * with the same path in two repositories don't share an entry.
 */
function skillTextQuery(source: RepositorySource | undefined, path: string) {
  const { workspaceId = "", repoId = "" } = source?.repository ?? {};
  return queryOptions({
    queryKey: queryKeys.files(workspaceId, "path", path, `text:${repoId}`),
    // The null branch is there for the types, as the query is disabled without a source.
    queryFn: ({ signal }) => (source ? readTextFile(source, path, signal) : null),
    meta: readsFiles(repoId, path, "content"),
    enabled: source !== undefined,
  });
}
