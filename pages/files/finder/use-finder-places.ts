import { useMemo } from "react";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { type FinderPlace, libraryId, mineId } from "~/pages/repositories/places.ts";
import { usePersonalRepository } from "~/pages/threads/data/personal-repository.ts";
import { useReadableSpaces } from "~/pages/threads/data/spaces.ts";

/** All places of a workspace where the person finds files. */
export function useFinderPlaces(workspaceId: string) {
  const { name: botName, workspace } = useBotIdentity();
  const personal = usePersonalRepository(workspaceId);
  const spaces = useReadableSpaces(workspaceId);
  const libraryRepositoryId = workspace?.libraryRepositoryId ?? "";
  const places = useMemo((): readonly FinderPlace[] => {
    const all = [
      { id: mineId, name: botName, repositoryId: personal.id },
      ...spaces.list,
      { id: libraryId, name: "Shared", repositoryId: libraryRepositoryId },
    ];
    return all.filter(({ repositoryId }) => repositoryId);
  }, [botName, personal.id, spaces.list, libraryRepositoryId]);
  return { places, personal, spaces, botName, isKnown: workspace !== undefined };
}
