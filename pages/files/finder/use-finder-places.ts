import { useMemo } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { useUserId } from "~/pages/base/people.ts";
import { type FinderPlace, libraryId, mineId } from "~/pages/repositories/places.ts";
import { usePersonalRepository } from "~/pages/threads/data/personal-repository.ts";
import { sharedWithNames } from "~/pages/threads/data/space-people.ts";
import { useReadableSpaces } from "~/pages/threads/data/spaces.ts";

/** All places of a workspace where the person finds files. */
export function useFinderPlaces(workspaceId: string) {
  const { name: botName, workspace } = useBotIdentity();
  const personal = usePersonalRepository(workspaceId);
  const spaces = useReadableSpaces(workspaceId);
  const userId = useUserId();
  const libraryRepositoryId = workspace?.libraryRepositoryId ?? "";
  const places = useMemo((): readonly FinderPlace[] => {
    const all = [
      { id: mineId, name: botName, repositoryId: personal.id },
      ...spacePlaces(spaces.list, userId),
      { id: libraryId, name: "Shared", repositoryId: libraryRepositoryId },
    ];
    return all.filter(({ repositoryId }) => repositoryId);
  }, [botName, personal.id, spaces.list, userId, libraryRepositoryId]);
  return { places, personal, spaces, botName, isKnown: workspace !== undefined };
}

/** Of Spaces with one name, each says whom it is shared with, so that no file goes to the wrong people. */
function spacePlaces(spaces: readonly Space[], userId: string): readonly FinderPlace[] {
  return spaces.map((space) => {
    const { id, name, repositoryId } = space;
    const isAlone = spaces.every((other) => other === space || other.name !== name);
    const people = isAlone ? "" : sharedWithNames(space, userId);
    return { id, repositoryId, name: people ? `${name} (${people})` : name };
  });
}
