import { isFocusInUse } from "~/pages/base/shortcuts/dispatch.ts";

/** Whether the person writes beside the chat, such as into a file: what happens by itself then leaves the panel alone. */
export function isWritingBeside(): boolean {
  return isFocusInUse() && !isInChat();
}

export function isWritingInChat(): boolean {
  return isFocusInUse() && isInChat();
}

function isInChat(): boolean {
  return Boolean(document.activeElement?.closest("main"));
}
