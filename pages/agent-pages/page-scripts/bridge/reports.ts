import { notify } from "./app-port.ts";
import { pageState } from "./page-state.ts";

// What the app needs to know to give the page its room: its height, how far it is scrolled, an Escape it had no use for.

const scrollReportMs = 150;

let isWatchingSize = false;
let hasReachedScroll = false;
let scrollTimer: ReturnType<typeof setTimeout> | undefined;

/** Begins once there is something to measure. */
export function watchSize(): void {
  if (isWatchingSize) return;
  isWatchingSize = true;
  // Reports at once, too.
  new ResizeObserver(reportSize).observe(document.body);
}

function reportSize(): void {
  const { body } = document;
  // What hangs out of the body, such as an open menu, needs room as well.
  const height = Math.ceil(Math.max(body.getBoundingClientRect().height, body.scrollHeight));
  notify("ui/size", { height });
}

export function watchScrollAndEscape(): void {
  addEventListener(
    "scroll",
    () => {
      scrollTimer ??= setTimeout(() => {
        scrollTimer = undefined;
        notify("ui/scroll", { y: Math.max(0, Math.round(scrollY)) });
      }, scrollReportMs);
    },
    { passive: true },
  );
  addEventListener("keydown", ({ key, defaultPrevented }) => {
    if (key === "Escape" && !defaultPrevented) notify("ui/escape", {});
  });
}

/** Back to where the person was in the version before. */
export function restoreScroll(): void {
  const { scroll, building } = pageState();
  if (scroll !== undefined && !building) scrollTo({ top: scroll, behavior: "instant" });
}

/** A page that is being typed gets there once it is long enough. */
export function reachScroll(): void {
  const { scroll } = pageState();
  if (hasReachedScroll || scroll === undefined) return;
  if (document.documentElement.scrollHeight - innerHeight < scroll) return;
  hasReachedScroll = true;
  scrollTo({ top: scroll, behavior: "instant" });
}
