import { useQueryClient } from "@tanstack/react-query";
import { Link, useNavigate } from "@tanstack/react-router";
import { useEffect } from "react";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import { refreshSpaces } from "~/pages/threads/data/spaces.ts";
import { useHomePanelSearch } from "~/pages/threads/tabs/home-panel-search.ts";
import { CheckIcon, iconSize } from "~/pages/ui/icons.tsx";
import { approvedSpaceCalls } from "./space-approval.tsx";
import type { CreatedSpace } from "./space-created.ts";

interface MovedToSpaceLineProps {
  /** The id of the call that created the Space. */
  readonly call: string;
  readonly space: CreatedSpace;
}

/** Leads to a Space that the agent created; whoever allowed it here is taken there, once. */
export function MovedToSpaceLine({ call, space }: MovedToSpaceLineProps) {
  const panel = useHomePanelSearch();
  const navigate = useNavigate();
  const { id } = space;
  const cache = useQueryClient();
  const workspaceId = useActiveWorkspaceId();
  useEffect(() => {
    if (!workspaceId || !approvedSpaceCalls.delete(call)) return;
    const enter = async (): Promise<void> => {
      // The screen shows only Spaces that the list has.
      await refreshSpaces(cache, workspaceId, id);
      await navigate({ to: "/", search: { ...panel, space: id } });
    };
    void enter();
  }, [workspaceId, call, id, panel, cache, navigate]);
  return (
    <p data-row={`c-${call}`} className="flex items-center gap-2 text-sm text-fg-tertiary">
      <CheckIcon aria-hidden size={iconSize.sm} className="mx-px" />
      <span className="min-w-0 truncate">Moved to {space.name}</span>
      <Link
        to="/"
        search={{ ...panel, space: id }}
        className="underline underline-offset-3 transition-colors over:text-fg"
      >
        Open
      </Link>
    </p>
  );
}
