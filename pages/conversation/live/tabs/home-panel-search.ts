import { useLocation } from "@tanstack/react-router";
import { type HomePanelSearch, pickHomeView } from "./home-search.ts";

const nothing: HomePanelSearch = {};

/** The side panel as the address describes it, so that links between chats can leave it as it is. */
export function useHomePanelSearch(): HomePanelSearch {
  return useLocation({
    select: ({ pathname, search }) => (pathname === "/" ? pickHomeView(search) : nothing),
    structuralSharing: true,
  });
}
