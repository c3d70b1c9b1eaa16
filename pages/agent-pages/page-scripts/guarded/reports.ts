import { notify } from "./app-port.ts";
import { getterOf, methodOf } from "./natives.ts";

// What the app needs to know to give the page its room: its height, how far it is scrolled, an Escape it had no use for.

const scrollReportMs = 150;

const { ceil, max, round } = Math;
const Sizes = ResizeObserver;
const after = setTimeout;
const watch = methodOf(ResizeObserver.prototype, "observe");
const bodyOf = getterOf(Document.prototype, "body");
const boxOf = methodOf(Element.prototype, "getBoundingClientRect");
const heightOf = getterOf(DOMRectReadOnly.prototype, "height");
const scrollHeightOf = getterOf(Element.prototype, "scrollHeight");
const scrolledTo = getterOf(window, "scrollY");
const keyOf = getterOf(KeyboardEvent.prototype, "key");
const isCancelled = getterOf(Event.prototype, "defaultPrevented");

let isWatchingSize = false;
let isScrollPlanned = false;

/** Begins once there is something to measure. */
export function watchSize(): void {
  if (isWatchingSize) return;
  isWatchingSize = true;
  // Reports at once, too.
  watch(new Sizes(reportSize), bodyOf(document));
}

function reportSize(): void {
  const body = bodyOf(document);
  // What hangs out of the body, such as an open menu, needs room as well.
  notify("ui/size", { height: ceil(max(heightOf(boxOf(body)), scrollHeightOf(body))) });
}

export function watchScrollAndEscape(): void {
  addEventListener("scroll", reportScrollSoon, { passive: true });
  addEventListener("keydown", (event) => {
    // Only the person's own.
    if (event.isTrusted && keyOf(event) === "Escape" && !isCancelled(event)) notify("ui/escape", {});
  });
}

function reportScrollSoon(): void {
  if (isScrollPlanned) return;
  isScrollPlanned = true;
  after(() => {
    isScrollPlanned = false;
    notify("ui/scroll", { y: max(0, round(scrolledTo(window))) });
  }, scrollReportMs);
}
