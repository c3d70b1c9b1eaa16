import { createContext } from "react";

/** How a page reaches what is open beside the chat. */
interface AgentPagePanel {
  /** Opens a file of the chat's beside it. */
  readonly openFile: (path: string) => void;
}

/** Where no screen has a panel, files don't open beside a page. */
export const AgentPagePanelContext = createContext<AgentPagePanel | undefined>(undefined);
