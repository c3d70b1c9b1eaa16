/*
 * Animates an element from its size before a change to its size after it. The change itself runs
 * at once, with no animation in force, so that the new size can be measured; only then does an
 * animation take over and play the way there. A map remembers the running animation of each
 * element, so a second change can pick up from the size reached so far. When a run ends, the
 * element is measured again, and if its content has changed meanwhile, another leg follows.
 */
import { easing, mayAnimate } from "./animation.ts";

interface MorphOptions {
  /** Animates the width, too. */
  readonly width?: boolean;
  /** Cuts off what doesn't fit yet. */
  readonly clip?: boolean;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

interface Morph {
  readonly animation: Animation;
  /** The element's own inline value, to be put back at the end. */
  readonly overflow: string;
}

const legMs = 300;
const frameMs = 16;
/**
 * Ends the chain for content that never settles: after the first leg, at most eight more follow.
 */
const maximumLegs = 8;
const morphs = new WeakMap<HTMLElement, Morph>();

/** Runs a change, and lets the element grow or shrink into its new size. */
export function morph(
  element: HTMLElement | null | undefined,
  change: () => void,
  { width = false, clip = true }: MorphOptions = {},
): void {
  if (!element || !mayAnimate(element)) {
    change();
    return;
  }
  // Measured while an earlier animation still holds the element, so the new one starts from the
  // size on screen.
  const from = sizeOf(element);
  const scrolled = scrolledAround(element);
  const interrupted = morphs.get(element);
  // Has to be read before the cancel, which resets the time to null.
  const hadStarted = Number(interrupted?.animation.currentTime ?? 0) > 0;
  interrupted?.animation.cancel();
  morphs.delete(element);
  // During a run the inline value may be "clip", so the element's own value comes from the record.
  const overflow = interrupted ? interrupted.overflow : element.style.overflow;
  element.style.overflow = overflow;

  change();
  // When content gets shorter, the browser may pull its scrollers up; these are the ones that lost
  // their place.
  const moved = scrolled.filter(([scroller, top]) => scroller.scrollTop < top - 0.5);
  const to = sizeOf(element);
  if (isNear(from, to, width, 1)) return;
  if (clip) element.style.overflow = "clip";
  run(element, from, to, { width, overflow, leg: 0, isUnderWay: hadStarted });
  // The new size would move the reader's place; with the old one back, it can be restored.
  for (const [scroller, top] of moved) scroller.scrollTop = top;
}

interface Leg {
  readonly width: boolean;
  readonly overflow: string;
  readonly leg: number;
  readonly isUnderWay: boolean;
}

function run(element: HTMLElement, from: Size, to: Size, { width, overflow, leg, isUnderWay }: Leg): void {
  const animation = element.animate([frameOf(element, from, width), frameOf(element, to, width)], {
    duration: legMs,
    easing,
    fill: "forwards",
  });
  // Starts one frame in. Otherwise changes that come with every frame would restart it each time
  // and hold it at its first size.
  if (isUnderWay) animation.currentTime = frameMs;
  morphs.set(element, { animation, overflow });
  animation.finished.then(
    () => {
      // Lets go of the final size, which the fill would hold, so that the natural one can be
      // measured.
      animation.cancel();
      const now = sizeOf(element);
      // If the run went to 200 and the content now needs 240, the next leg goes from 200 to 240.
      if (leg < maximumLegs && element.isConnected && !isNear(to, now, width, 0.5)) {
        run(element, to, now, { width, overflow, leg: leg + 1, isUnderWay: true });
        return;
      }
      morphs.delete(element);
      element.style.overflow = overflow;
    },
    // Whoever cancelled it carries on from here.
    () => {},
  );
}

function frameOf(element: HTMLElement, size: Size, width: boolean): Keyframe {
  const free = { minHeight: "0", maxHeight: "none", aspectRatio: "auto", height: `${size.height}px` };
  const across = width ? { minWidth: "0", maxWidth: "none", width: `${size.width}px` } : {};
  const axis = flexAxisOf(element);
  // Along the main axis of a flex parent, the basis counts instead of the width or height, so it
  // has to be animated as well.
  const along = axis === "column" ? size.height : axis === "row" && width ? size.width : undefined;
  const flex = along === undefined ? {} : { flexBasis: `${along}px`, flexGrow: "0", flexShrink: "0" };
  return { ...free, ...across, ...flex };
}

function flexAxisOf(element: HTMLElement): "row" | "column" | undefined {
  const { display, flexDirection } = getComputedStyle(element.parentElement ?? element);
  if (!element.parentElement || !display.endsWith("flex")) return undefined;
  return flexDirection.startsWith("column") ? "column" : "row";
}

/** Measured without the scale that a press puts on a button. */
function sizeOf(element: HTMLElement): Size {
  // Computed sizes leave out transforms. The box on screen steps in where the computed value is no
  // number, such as "auto", or is 0.
  const { width, height } = getComputedStyle(element);
  const box = element.getBoundingClientRect();
  return {
    width: Number.parseFloat(width) || box.width,
    height: Number.parseFloat(height) || box.height,
  };
}

function isNear(one: Size, other: Size, width: boolean, tolerance: number): boolean {
  return (
    Math.abs(one.height - other.height) < tolerance &&
    (!width || Math.abs(one.width - other.width) < tolerance)
  );
}

function scrolledAround(element: HTMLElement): readonly (readonly [Element, number])[] {
  const found: [Element, number][] = [];
  for (let around = element.parentElement; around; around = around.parentElement)
    if (around.scrollTop > 0) found.push([around, around.scrollTop]);
  return found;
}
