import { useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { hasCachedSpace } from "~/pages/threads/data/spaces.ts";
import { noteLeaving } from "~/pages/threads/sending/lost-space-drafts.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { useCurrentPlace } from "../sidebar-tasks.ts";

export interface SpaceAway {
  /** Takes the person out of the Space, or everybody, and leaves its chat if that is where they are. */
  readonly leave: (call: () => Promise<unknown>) => Promise<void>;
  /** Where focus goes when a dialog closes; true for where it came from. */
  readonly finalFocus: () => HTMLElement | true | null;
}

/** What a Space's dialogs do when it is no longer the person's. `home` takes the focus then. */
export function useSpaceAway(
  workspaceId: string,
  space: Pick<Space, "id" | "repositoryId">,
  home: () => HTMLElement | null,
): SpaceAway {
  const { id } = space;
  const queries = useQueryClient();
  const navigate = useNavigate();
  const panel = useHomePanelSearch();
  const isHere = useCurrentPlace() === id;
  return {
    async leave(call) {
      const stay = noteLeaving(space);
      await doOnce(`leave ${id}`, call, isNotFound).catch((error: unknown) => {
        stay();
        throw error;
      });
      if (isHere) void navigate({ to: "/", search: panel });
    },
    finalFocus: () => (hasCachedSpace(queries, workspaceId, id) ? true : home()),
  };
}
