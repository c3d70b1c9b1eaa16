import type { KeyboardEvent } from "react";

const insetPx = 20;
const lowestPx = 40;

/** Opens the context menu of what has the focus, with the keys that do so on most systems. */
export function openContextMenuFromKey(event: KeyboardEvent): void {
  const element = document.activeElement;
  if (!element || !(event.key === "ContextMenu" || (event.key === "F10" && event.shiftKey))) return;
  event.preventDefault();
  event.stopPropagation();
  const { left, top, height } = element.getBoundingClientRect();
  const place = { clientX: left + insetPx, clientY: top + Math.min(height, lowestPx) };
  element.dispatchEvent(
    new MouseEvent("contextmenu", { ...place, button: 2, bubbles: true, cancelable: true }),
  );
}
