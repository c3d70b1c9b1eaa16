import { useLocation } from "@tanstack/react-router";
import type { HomePanelSearch } from "./home-search.ts";

const nothing: HomePanelSearch = {};

/** The side panel as the address describes it, so that links between chats can leave it as it is. */
export function useHomePanelSearch(): HomePanelSearch {
  return useLocation({
    select: ({ pathname, search }) => (pathname === "/" ? panelOf(search) : nothing),
    structuralSharing: true,
  });
}

function panelOf(search: HomePanelSearch): HomePanelSearch {
  const { files, file, wide, side, browse } = search;
  return {
    ...(files && { files }),
    ...(file !== undefined && { file }),
    ...(wide !== undefined && { wide }),
    ...(side && { side }),
    ...(browse && { browse }),
  };
}
