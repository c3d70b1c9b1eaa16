import { useNavigate } from "@tanstack/react-router";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { repoPathKey } from "~/pages/threads/tabs/home-search.ts";
import { useWorkspaceViewLinks } from "~/pages/threads/tabs/home-view.ts";
import { type SkillPlace, useSkillPlaces } from "./skill-places.ts";

/** Gives an action that opens a skill beside the chat: the Space's for a skill of a Space, else the last one. */
export function useOpenSkillFile(workspace: Workspace): (place: SkillPlace, name: string) => void {
  const navigate = useNavigate();
  const { places } = useSkillPlaces(workspace);
  const { view, lastSpace } = useWorkspaceViewLinks(workspace.id);
  return (place, name) => {
    const tab = repoPathKey(`/Skills/${name}`, place.kind === "own" ? undefined : place.repositoryId);
    const wanted = place.kind === "space" ? place.key : lastSpace();
    const space = places.find(({ kind, key }) => kind === "space" && key === wanted)?.key;
    void navigate({ to: "/", search: space ? { ...view(), space, spaceTab: tab } : view(tab) });
  };
}
