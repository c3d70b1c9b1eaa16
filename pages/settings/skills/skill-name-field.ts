/*
 * Turns what is typed into a name that can be saved, and tells whether it may be. For a skill, the
 * text is made a slug as it is typed and then compared with the names in every place and the
 * built-in ones. Without a path just the surrounding spaces are trimmed, and nothing is compared.
 */
import { useQueries, useQuery } from "@tanstack/react-query";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { trimTrailingHyphens } from "~/pages/api/slug.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import { useSkillPlaces } from "./skill-places.ts";
import { builtinSkillsQuery, invalidSkills, skillLibraryQuery } from "./skill-queries.ts";
import { skillSlug } from "./skill-texts.ts";

interface SkillNameField {
  /** The name to save. */
  readonly name: string;
  readonly onValueChange: (value: string) => void;
  readonly problem: string | undefined;
  readonly ready: boolean;
}

/** The rules for typing a new name: those of a skill when `path` is one's, else those of any file. */
export function useSkillNameField(
  workspaceId: string,
  path: string | undefined,
  value: string,
  setValue: (value: string) => void,
): SkillNameField {
  const { data: workspace } = useQuery({
    ...workspacesQuery,
    select: ({ workspaces }) => workspaces.find(({ id }) => id === workspaceId),
  });
  // Hooks have to run on every render, so this stands before the early return; without a path it
  // gets no workspace and so lists no places.
  const { names, checking } = useSkillNameSet(path === undefined ? undefined : workspace);
  if (path === undefined)
    return { name: value.trim(), onValueChange: setValue, problem: undefined, ready: true };
  // The field keeps a hyphen at the end, or "ash-glaze" couldn't be typed past "ash-". Saved at
  // that point, the name would be "ash".
  const name = trimTrailingHyphens(value);
  // A skill's own name is in the set as well, so it is let through: "glazing" stays valid for
  // "/Skills/glazing".
  const isTaken = name.toLowerCase() !== baseName(path).toLowerCase() && names.has(name.toLowerCase());
  return {
    name,
    onValueChange: (typed) => setValue(skillSlug(typed)),
    problem: isTaken ? `There’s already a skill called ${name}.` : undefined,
    ready: name !== "" && !isTaken && !checking,
  };
}

/** Every name that is taken in the workspace, in lower case. */
function useSkillNameSet(workspace: Workspace | undefined) {
  const { places, pending } = useSkillPlaces(workspace);
  const workspaceId = workspace?.id ?? "";
  // The zero `staleTime` has the places listed again when the field mounts, as others may have
  // added skills since.
  const listings = useQueries({
    queries: [
      ...places.map(({ repositoryId }) => ({
        ...skillLibraryQuery(workspaceId, repositoryId),
        staleTime: 0,
      })),
      builtinSkillsQuery(workspaceId),
    ],
  });
  // Skills that can't be read hold their names too. A listing without data adds none, which is why
  // `checking` keeps a name from being ready during a first load.
  const names = listings.flatMap(({ data }) => [...(data?.skills ?? []), ...invalidSkills(data)]);
  return {
    names: new Set(names.map(({ name }) => name.toLowerCase())),
    checking: pending || listings.some(({ isLoading }) => isLoading),
  };
}
