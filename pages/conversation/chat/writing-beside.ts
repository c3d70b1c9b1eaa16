import { isFocusInUse } from "~/pages/base/shortcuts/dispatch.ts";

/** Whether the person writes beside the chat, such as into a file: what happens by itself then leaves the panel alone. */
export function isWritingBeside(): boolean {
  return isFocusInUse() && !isInChat();
}

/** The cursor is in the message field of each chat that one opens: while that is empty, nobody writes there. */
export function isWritingInChat(): boolean {
  return isFocusInUse() && isInChat() && !isEmptyField(document.activeElement);
}

function isEmptyField(focused: Element | null): boolean {
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) return !focused.value;
  return focused instanceof HTMLElement && focused.isContentEditable && !focused.textContent;
}

function isInChat(): boolean {
  return Boolean(document.activeElement?.closest("main"));
}
