import type { KeyboardEvent } from "react";
import { dispatchShortcut } from "~/pages/base/shortcuts/dispatch.ts";

/** Runs the command of a key where it was pressed, so that what lies around doesn't act on the same key. */
export function stopShortcutKey(event: KeyboardEvent): void {
  if (event.defaultPrevented || !dispatchShortcut(event.nativeEvent)) return;
  event.preventDefault();
  event.stopPropagation();
}
