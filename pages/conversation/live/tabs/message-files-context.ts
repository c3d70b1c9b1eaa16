import { createContext } from "react";

interface MessageFiles {
  readonly workspaceId: string;
  readonly onOpen?: (path: string) => void;
  readonly onOpenFolder?: (path: string) => void;
}

/** Where the files named in a conversation open. */
export const MessageFilesContext = createContext<MessageFiles>({ workspaceId: "" });
