import { useNavigate } from "@tanstack/react-router";
import { useCallback } from "react";
import { appendToDraft } from "~/pages/threads/data/drafts.ts";

/** Where a skill lives: with the person, in a Space, or with everybody of the organization. */
export interface SkillPlaceKey {
  readonly kind: "own" | "space" | "shared";
  /** the Space's id for a Space */
  readonly key: string;
}

/** Gives an action that adds a text to what is being written in the place's chat, and opens that chat. */
export function useDraftInChat(workspaceId: string): (text: string, place?: SkillPlaceKey) => void {
  const navigate = useNavigate();
  return useCallback(
    (text, place) => {
      const space = place?.kind === "space" ? place.key : undefined;
      appendToDraft(space ? `${workspaceId}.space.${space}` : `${workspaceId}.chat`, text);
      void navigate({ to: "/", search: space ? { space } : {} });
    },
    [workspaceId, navigate],
  );
}
