import type { FrameState } from "../../protocol/messages.ts";

/** Tells the styles of the page and its kits where it is shown. */
export function markRoot({ theme, live, place, size, pointer, visibleHeight }: FrameState): void {
  const root = document.documentElement;
  Object.assign(root.dataset, { theme, place, size, pointer });
  root.classList.toggle("zk-off", !live);
  root.style.setProperty("--zk-visible-h", `${visibleHeight}px`);
}
