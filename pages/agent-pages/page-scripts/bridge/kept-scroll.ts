import { pageState } from "./page-state.ts";

let hasReachedScroll = false;

/** Back to where the person was in the version before. */
export function restoreScroll(): void {
  const { scroll, building } = pageState();
  if (scroll !== undefined && !building) scrollTo({ top: scroll, behavior: "instant" });
}

/** A page that is being streamed gets there once it is long enough. */
export function reachScroll(): void {
  const { scroll } = pageState();
  if (hasReachedScroll || scroll === undefined) return;
  if (document.documentElement.scrollHeight - innerHeight < scroll) return;
  hasReachedScroll = true;
  scrollTo({ top: scroll, behavior: "instant" });
}
