import { useLocation } from "@tanstack/react-router";
import { useMemo } from "react";
import { useActiveWorkspaceId } from "~/pages/base/active-ids.ts";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { type HomePanelSearch, pickHomeView } from "./home-search.ts";
import { useViewPlace } from "./home-view.ts";
import { rememberedView } from "./remembered-views.ts";

const nothing: HomePanelSearch = {};

/**
 * The side panel as the address describes it, so that links between chats can leave it as it is. Where there is room
 * for only one of them, they lead to the chat.
 */
export function useHomePanelSearch(): HomePanelSearch {
  const isNarrow = useNarrowLayout();
  const place = useViewPlace(useActiveWorkspaceId());
  const panel = useLocation({
    select: ({ pathname, search }) => (pathname === "/" ? pickHomeView(search) : undefined),
    structuralSharing: true,
  });
  return useMemo(() => {
    if (!isNarrow) return panel ?? nothing;
    // On other pages, a link without any panel would restore the last one, open over the chat. So the link names it,
    // closed.
    const { files, file, browse } = panel ?? (place && rememberedView(place)) ?? nothing;
    return pickHomeView({ files, file, browse });
  }, [isNarrow, place, panel]);
}
