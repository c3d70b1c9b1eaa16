/*
 * Animates a sheet element with the Web Animations API, in two layout effects that share one slot
 * for the running motion. The first handles opening and closing, the second the change from one
 * ask to another. They have to stay in this order: an opening that has just begun counts as
 * running, so the second doesn't replace it.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";

const away = { transform: "translateY(12px) scale(0.96)", opacity: 0 };
const inPlace = { transform: "none", opacity: 1 };
const arriving = { duration: 240, easing: "cubic-bezier(0.22, 1, 0.36, 1)" };
/**
 * Holds the last frame, so that the sheet doesn't flash back into place before React has taken it
 * away.
 */
const leaving = { duration: 160, easing: "cubic-bezier(0.4, 0, 1, 1)", fill: "forwards" } as const;
/** As far as shadows reach beyond the sheet. */
const shadowPx = 48;

/** Moves the sheet in, out and from one ask to the next. Answers whether there is anything of it to see. */
export function useSheetMotion(
  sheet: RefObject<HTMLElement | null>,
  isShown: boolean,
  current: string,
): boolean {
  const [isThere, setThere] = useState(isShown);
  if (isShown && !isThere) setThere(true);
  const running = useRef<Animation>(undefined);
  const wasShown = useRef(false);

  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element || isShown === wasShown.current) return;
    wasShown.current = isShown;
    // Read before the cancel below, which drops the animated values: a sheet closed halfway in
    // leaves from where it is.
    const from = running.current?.playState === "running" ? placeOf(element) : isShown ? away : inPlace;
    running.current?.cancel();
    const motion = element.animate([from, isShown ? inPlace : away], {
      ...(isShown ? arriving : leaving),
      ...(prefersReducedMotion() && { duration: 0 }),
    });
    running.current = motion;
    // A cancelled motion never finishes, so opening again in the meantime keeps the sheet there.
    if (!isShown) motion.onfinish = () => setThere(false);
  }, [sheet, isShown]);

  const height = useRef(0);
  const shownAsk = useRef(current);
  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return undefined;
    const before = height.current;
    height.current = element.offsetHeight;
    const isSwitched = shownAsk.current !== current;
    shownAsk.current = current;
    const isFree = running.current?.playState !== "running";
    if (isSwitched && isShown && isFree && before && !prefersReducedMotion()) {
      // From 200px to 260px the sheet starts 60px lower with its lowest 60px cut off; from 260px
      // to 200px it starts 60px higher, uncut.
      const growth = height.current - before;
      const clip = (bottom: number) => `inset(${-shadowPx}px ${-shadowPx}px ${bottom}px)`;
      running.current = element.animate(
        [
          { transform: `translateY(${growth}px)`, clipPath: clip(growth > 0 ? growth : -shadowPx) },
          { transform: "none", clipPath: clip(-shadowPx) },
        ],
        arriving,
      );
    }
    // Follows growth within one ask too, so that the next switch starts from the latest height.
    const sizes = new ResizeObserver(() => {
      height.current = element.offsetHeight;
    });
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [sheet, isShown, current]);

  return isThere;
}

function placeOf(element: Element): Keyframe {
  const { transform, opacity } = getComputedStyle(element);
  return { transform, opacity };
}
