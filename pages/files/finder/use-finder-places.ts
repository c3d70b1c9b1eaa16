import { useMemo } from "react";
import { searchKey } from "~/packages/agreed/search-key.ts";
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
    const mine = { id: mineId, name: botName, repositoryId: personal.id };
    const library = { id: libraryId, name: "Shared", repositoryId: libraryRepositoryId };
    const shared = spacePlaces(spaces.list, [mine.name, library.name], userId);
    return [mine, ...shared, library].filter(({ repositoryId }) => repositoryId);
  }, [botName, personal.id, spaces.list, userId, libraryRepositoryId]);
  return { places, personal, spaces, botName, isKnown: workspace !== undefined };
}

/** A Space that can be taken for another place says whom it is shared with, so that no file goes to the wrong people. */
export function spacePlaces(
  spaces: readonly Space[],
  otherPlaces: readonly string[],
  userId: string,
): readonly FinderPlace[] {
  const lookOf = (name: string) => searchKey(name).replace(/\s/g, "");
  const looks = [...spaces.map(({ name }) => name), ...otherPlaces].map(lookOf);
  return spaces.map((space, index) => {
    const { id, name, repositoryId } = space;
    const isAlone = looks.filter((look) => look === looks[index]).length === 1;
    const people = sharedWithNames(space, userId) || "only you";
    return { id, repositoryId, name: isAlone ? name : `${name} (${people})` };
  });
}
