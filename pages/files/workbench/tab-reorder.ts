import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { pushCancelHandler } from "~/pages/base/shortcuts/dispatch.ts";

interface TabReorder {
  /** The tabs are others now, or stand elsewhere: whatever was under way no longer fits. */
  readonly changed: () => void;
  readonly dispose: () => void;
}

interface Press {
  readonly tab: HTMLElement;
  readonly pointerId: number;
  readonly isTouch: boolean;
  readonly startX: number;
  readonly startY: number;
  x: number;
  y: number;
  hold?: ReturnType<typeof setTimeout>;
  drag?: Drag;
  frame?: number;
}

interface Drag {
  /** All that can change places, as they stood when the drag began. */
  readonly tabs: readonly HTMLElement[];
  readonly boxes: readonly DOMRect[];
  readonly strip: DOMRect;
  readonly origin: number;
  readonly popCancel: () => void;
  target: number;
}

const startPx = 4;
const holdMs = 300;
const holdSlopPx = 8;
const escapePx = 32;
const settleMs = 150;
const easing = "cubic-bezier(0.22, 1, 0.36, 1)";
/** When nobody puts the tabs into their new order, they go back to the old one. */
const givenUpMs = 1000;

/** Lets people drag the tabs of a strip into another order. Tabs name their key as `data-tab`. */
export function createTabReorder(
  strip: HTMLElement,
  report: (key: string, index: number) => void,
): TabReorder {
  let press: Press | undefined;
  let settling: Animation | undefined;
  let givenUp: ReturnType<typeof setTimeout> | undefined;

  const clear = (): void => {
    clearTimeout(givenUp);
    settling?.cancel();
    settling = undefined;
    strip.removeAttribute("data-reordering");
    for (const tab of strip.children) {
      tab.removeAttribute("data-dragging");
      if (tab instanceof HTMLElement) tab.style.transform = "";
    }
  };

  const down = (event: PointerEvent): void => {
    const target = event.target instanceof Element ? event.target : undefined;
    const tab = target?.closest<HTMLElement>("[data-tab]");
    if (
      !event.isPrimary ||
      event.button !== 0 ||
      press ||
      settling ||
      !tab ||
      target?.closest("[data-close-tab]")
    )
      return;
    const { pointerId, clientX: x, clientY: y } = event;
    const isTouch = event.pointerType === "touch";
    press = { tab, pointerId, isTouch, startX: x, startY: y, x, y };
    if (isTouch) press.hold = setTimeout(start, holdMs);
    window.addEventListener("pointermove", move);
    window.addEventListener("pointerup", up);
    window.addEventListener("pointercancel", lose);
  };

  const start = (): void => {
    if (!press) return;
    clear();
    const tabs = [...strip.children].filter(
      (tab): tab is HTMLElement => tab instanceof HTMLElement && !tab.hasAttribute("data-hidden"),
    );
    const origin = tabs.indexOf(press.tab);
    press.drag = {
      tabs,
      boxes: tabs.map((tab) => tab.getBoundingClientRect()),
      strip: strip.getBoundingClientRect(),
      origin,
      target: origin,
      popCancel: pushCancelHandler(() => putBack(false)),
    };
    strip.setPointerCapture(press.pointerId);
    strip.setAttribute("data-reordering", "");
    press.tab.setAttribute("data-dragging", "");
  };

  const move = (event: PointerEvent): void => {
    if (!press || event.pointerId !== press.pointerId) return;
    press.x = event.clientX;
    press.y = event.clientY;
    if (press.drag) {
      press.frame ??= requestAnimationFrame(apply);
      return;
    }
    const distance = Math.hypot(press.x - press.startX, press.y - press.startY);
    if (press.isTouch) {
      if (distance > holdSlopPx) end(false);
    } else if (distance >= startPx) start();
  };

  const apply = (): void => {
    if (!press?.drag) return;
    delete press.frame;
    const { drag } = press;
    const dx = press.x - press.startX;
    press.tab.style.transform = `translateX(${dx}px)`;
    const target = targetOf(drag, dx, press.y);
    if (target === drag.target) return;
    drag.target = target;
    const { width } = drag.boxes[drag.origin]!;
    for (const [index, tab] of drag.tabs.entries()) {
      if (index === drag.origin) continue;
      const isPassed = index > drag.origin ? index <= target : index >= target;
      const by = isPassed ? Math.sign(drag.origin - index) * width : 0;
      tab.style.transform = by ? `translateX(${by}px)` : "";
    }
  };

  const up = (event: PointerEvent): void => {
    if (event.pointerId !== press?.pointerId) return;
    apply();
    const { drag, tab } = press;
    if (!drag || drag.target === drag.origin) {
      putBack(true);
      return;
    }
    const from = press.x - press.startX;
    const { boxes, origin, target } = drag;
    const slot = boxes[target]!;
    const left = target > origin ? slot.right - boxes[origin]!.width : slot.left;
    end(true);
    settle(tab, from, left - boxes[origin]!.left, () => {
      report(tab.dataset["tab"]!, target);
      givenUp = setTimeout(clear, givenUpMs);
    });
  };

  const lose = (event: PointerEvent): void => {
    if (event.pointerId === press?.pointerId) putBack(true);
  };

  const putBack = (isReleased: boolean): void => {
    if (!press) return;
    const { drag, tab, x, startX } = press;
    end(isReleased);
    if (!drag) return;
    for (const other of drag.tabs) if (other !== tab) other.style.transform = "";
    settle(tab, x - startX, 0, clear);
  };

  const settle = (tab: HTMLElement, from: number, to: number, done: () => void): void => {
    tab.style.transform = `translateX(${to}px)`;
    const duration = prefersReducedMotion() ? 0 : settleMs;
    const animation = tab.animate(
      { transform: [`translateX(${from}px)`, `translateX(${to}px)`] },
      { duration, easing },
    );
    settling = animation;
    animation.onfinish = () => {
      settling = undefined;
      done();
    };
  };

  const end = (isReleased: boolean): void => {
    if (!press) return;
    clearTimeout(press.hold);
    if (press.frame !== undefined) cancelAnimationFrame(press.frame);
    if (press.drag) {
      press.drag.popCancel();
      swallowClick(isReleased);
    }
    press = undefined;
    window.removeEventListener("pointermove", move);
    window.removeEventListener("pointerup", up);
    window.removeEventListener("pointercancel", lose);
  };

  const refuse = (event: Event): void => event.preventDefault();
  const refuseWhilePressed = (event: Event): void => {
    if (press) event.preventDefault();
  };
  const refuseWhileDragging = (event: Event): void => {
    if (press?.drag) event.preventDefault();
  };
  strip.addEventListener("pointerdown", down);
  strip.addEventListener("dragstart", refuse);
  strip.addEventListener("contextmenu", refuseWhilePressed);
  strip.addEventListener("touchmove", refuseWhileDragging, { passive: false });
  const changed = (): void => {
    end(false);
    clear();
  };
  return {
    changed,
    dispose(): void {
      changed();
      strip.removeEventListener("pointerdown", down);
      strip.removeEventListener("dragstart", refuse);
      strip.removeEventListener("contextmenu", refuseWhilePressed);
      strip.removeEventListener("touchmove", refuseWhileDragging);
    },
  };
}

/** Where the dragged tab would stand now: after all others whose middle it has passed. */
function targetOf({ boxes, strip, origin }: Drag, dx: number, y: number): number {
  if (y < strip.top - escapePx || y > strip.bottom + escapePx) return origin;
  const middle = middleOf(boxes[origin]!) + dx;
  return boxes.filter((box, index) => index !== origin && middleOf(box) < middle).length;
}

function middleOf({ left, width }: DOMRect): number {
  return left + width / 2;
}

/** Keeps the click that follows a drag from choosing the tab under it. */
function swallowClick(isReleased: boolean): void {
  const swallow = (event: Event): void => {
    event.preventDefault();
    event.stopPropagation();
  };
  const stop = (): void => void setTimeout(() => window.removeEventListener("click", swallow, true));
  window.addEventListener("click", swallow, true);
  if (isReleased) stop();
  else window.addEventListener("pointerup", stop, { once: true });
}
