import { createContext } from "react";

/** A page of a chat or of one of its tasks. */
export interface PagePlace {
  readonly sessionId: string;
  readonly path: string;
}

export interface ShownPage extends PagePlace {
  /** Empty for the newest version. */
  readonly revisionId: string;
}

/** What is open beside a chat, for the pages in it and the cards that lead to them. */
export interface AgentPagePanel {
  readonly shown: ShownPage | undefined;
  readonly open: (page: ShownPage) => void;
  /** Opens a file of the chat's beside it. */
  readonly openFile: (path: string) => void;
}

/** Where no screen has a panel, neither pages nor files open beside the chat. */
export const AgentPagePanelContext = createContext<AgentPagePanel | undefined>(undefined);
