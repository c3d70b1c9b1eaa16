import { createContext } from "react";

interface MessageFiles {
  readonly workspaceId: string;
  /** Opens what a name stands for. `from` is what was pressed, and gets the focus back. */
  readonly onOpen?: (path: string, from?: Element, seq?: bigint) => void;
  /** Shows a file or a folder among those around it. */
  readonly onOpenFolder?: (path: string) => void;
  /** Opens what a task made, as its result. */
  readonly onOpenResult?: (taskId: string, path: string, from: HTMLElement, turnId?: string) => void;
  /** Whether a name in the agent's words, in this entry of the log, stands for what a task made. */
  readonly isMade?: (path: string, seq: bigint) => boolean;
}

/** Where the files named in a conversation open. */
export const MessageFilesContext = createContext<MessageFiles>({ workspaceId: "" });
