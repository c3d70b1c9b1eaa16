import { useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { hasCachedSpace } from "~/pages/threads/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { useCurrentPlace } from "../sidebar-tasks.ts";

export interface SpaceAway {
  /** The person is out of the Space, or nobody is in it any more: leaves its chat, if that is where they are. */
  readonly leave: () => void;
  /** Where focus goes when a dialog closes; true for where it came from. */
  readonly finalFocus: () => HTMLElement | true | null;
}

/** What a Space's dialogs do when it is no longer the person's. `home` takes the focus then. */
export function useSpaceAway(
  workspaceId: string,
  { id }: Pick<Space, "id">,
  home: () => HTMLElement | null,
): SpaceAway {
  const queries = useQueryClient();
  const navigate = useNavigate();
  const panel = useHomePanelSearch();
  const isHere = useCurrentPlace() === id;
  return {
    leave() {
      if (isHere) void navigate({ to: "/", search: panel });
    },
    finalFocus: () => (hasCachedSpace(queries, workspaceId, id) ? true : home()),
  };
}
