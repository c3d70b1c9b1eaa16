import { useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "@tanstack/react-router";
import { type RefObject, useRef } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { hasCachedSpace } from "~/pages/conversation/live/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/conversation/live/tabs/home-panel-search.ts";
import { useCurrentPlace } from "../sidebar-tasks.ts";

export interface SpaceAway {
  /** The person is out of the Space, or nobody is in it any more. */
  readonly leave: () => void;
  /** Where focus goes when the dialog closes; true for where it came from. */
  readonly finalFocus: () => HTMLElement | boolean | null;
  /** Closes the whole dialog with a confirmation that took the person out of the Space. */
  readonly closed: (open: boolean) => void;
}

/** What a Space's dialogs do when it is no longer the person's. */
export function useSpaceAway(
  workspaceId: string,
  space: Space,
  home: RefObject<HTMLElement | null>,
  onClose: () => void,
): SpaceAway {
  const queries = useQueryClient();
  const goAway = useLeaveSpaceNavigation(space);
  const hasLeft = useRef(false);
  return {
    leave() {
      hasLeft.current = true;
      goAway();
    },
    finalFocus: () =>
      hasLeft.current || !hasCachedSpace(queries, workspaceId, space.id) ? home.current : true,
    closed(open) {
      if (!open && hasLeft.current) onClose();
    },
  };
}

/** Leaves the Space's chat, if that is where the person is. */
function useLeaveSpaceNavigation({ id }: Pick<Space, "id">): () => void {
  const navigate = useNavigate();
  const panel = useHomePanelSearch();
  const isHere = useCurrentPlace() === id;
  return () => {
    if (isHere) void navigate({ to: "/", search: panel });
  };
}
