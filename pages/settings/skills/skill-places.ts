/*
 * Gathers the places where a user's skills can live: their own files, each Space, and the library
 * shared by the workspace. The hook joins two separately loaded sources with the workspace into
 * one list, and passes on their loading and failure states, so that callers can tell a missing
 * place from one that is still to come.
 */
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { usePersonalRepository } from "~/pages/threads/data/personal-repository.ts";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import type { SkillPlaceKey } from "./draft-in-chat.ts";

/** Where skills live, and who uses them there. */
export interface SkillPlace extends SkillPlaceKey {
  readonly title: string;
  /**
   * A sentence without its full stop, which `skillPlaceLine` adds.
   */
  readonly who: string;
  /** Empty when the place has no files yet. */
  readonly repositoryId: string;
}

export interface SkillPlaces {
  /** The first one that holds a skill's name decides what the name means. */
  readonly places: readonly SkillPlace[];
  /**
   * True while either the own files or the Spaces are loading.
   */
  readonly pending: boolean;
  readonly spacesFailed: boolean;
  readonly retrySpaces: () => void;
  readonly ownFailure: { readonly error: unknown; readonly retry: () => void } | undefined;
}

/** Without a workspace there are none. */
export function useSkillPlaces(workspace: Workspace | undefined): SkillPlaces {
  // Both hooks run even without a workspace, as hooks can't be skipped; the list then stays empty
  // whatever they return.
  const own = usePersonalRepository(workspace?.id ?? "");
  const spaces = useSpaces(workspace?.id ?? "");
  return {
    places: workspace ? placesOf(workspace, own.id, spaces.list) : [],
    pending: own.pending || spaces.pending,
    spacesFailed: spaces.failed,
    retrySpaces: spaces.retry,
    ownFailure: own.error ? { error: own.error, retry: own.retry } : undefined,
  };
}

function placesOf(
  workspace: Workspace,
  ownRepositoryId: string,
  spaces: readonly Space[],
): readonly SkillPlace[] {
  // The order carries meaning: own first, then the Spaces as listed, then shared. If "glazing" is
  // both in a Space and in the shared library, the Space's one comes first. The keys identify
  // places elsewhere, a Space by its id.
  return [
    {
      key: "own",
      kind: "own",
      title: workspace.agentName || "Zumo",
      who: "Just you",
      repositoryId: ownRepositoryId,
    },
    ...spaces.map(
      ({ id, name, repositoryId }) =>
        ({ key: id, kind: "space", title: name, who: "Everyone in it", repositoryId }) as const,
    ),
    {
      key: "shared",
      kind: "shared",
      title: "Shared",
      who: `Everyone in ${workspace.name}`,
      repositoryId: workspace.libraryRepositoryId,
    },
  ];
}

/** "In Films. Everyone in it." */
export function skillPlaceLine(
  place: Pick<SkillPlace, "kind" | "title" | "who"> | undefined,
  botName: string,
): string {
  // The own place goes by the bot's name handed in, not by its title: "In Zumo. Just you."
  return place ? `In ${place.kind === "own" ? botName : place.title}. ${place.who}.` : "";
}
