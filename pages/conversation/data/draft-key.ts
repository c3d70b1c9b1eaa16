import { createContext } from "react";

/** Under which key the chat on screen keeps what the person writes; empty outside a chat. */
export const DraftKeyContext = createContext("");
