import { createContext } from "react";
import type { OpenResult } from "~/pages/agent-work/outcomes/output-kinds.ts";

interface HomePanelControls {
  readonly isOpen: boolean;
  /** The panel lies over the chat. */
  readonly isCovering: boolean;
  readonly toggle: () => void;
  /** Shows a file of the chat's own repository. */
  readonly openFile: (path: string) => void;
  /** Shows what a task made. */
  readonly openResult: OpenResult;
  /** Shows it among those around it. */
  readonly openFolder: (path: string) => void;
  /** Lets the person answer what the agent asks. */
  readonly uncover: () => void;
}

/** The home's side panel, for the chat beside it; other chats stand alone. */
export const HomePanelContext = createContext<HomePanelControls | undefined>(undefined);
