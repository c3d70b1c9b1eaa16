import { type ReactNode, useLayoutEffect, useRef } from "react";

interface GrowOnResizeProps {
  /** Grows from nothing when it comes. */
  readonly appear?: boolean;
  readonly children: ReactNode;
}

/** Follows the height of its content with a motion rather than a jump. */
export function GrowOnResize({ appear = false, children }: GrowOnResizeProps) {
  const outer = useRef<HTMLDivElement>(null);
  const inner = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!outer.current || !inner.current) return undefined;
    if (window.matchMedia("(prefers-reduced-motion: reduce)").matches) return undefined;
    return followHeight(outer.current, inner.current, appear);
  }, [appear]);
  return (
    <div ref={outer} data-grow="" className="transition-[height] duration-base data-moving:overflow-hidden">
      <div ref={inner} className="flow-root">
        {children}
      </div>
    </div>
  );
}

/** Returns the function that stops following. */
function followHeight(outer: HTMLElement, inner: HTMLElement, appear: boolean): () => void {
  let last = appear ? 0 : inner.offsetHeight;
  let isFirst = !appear;

  const letGo = () => {
    delete outer.dataset["moving"];
    outer.style.height = "";
  };
  const move = (height: number) => {
    // When the height changes again during the motion, it goes on from where it is.
    const from = "moving" in outer.dataset ? outer.offsetHeight : last;
    outer.style.height = `${from}px`;
    outer.dataset["moving"] = "";
    // Asking for the box makes the browser draw the start.
    outer.getBoundingClientRect();
    outer.style.height = `${height}px`;
    last = height;
  };
  const onResize = () => {
    const height = inner.offsetHeight;
    if (isFirst || height === last) {
      isFirst = false;
      last = height;
    } else if (hasNestedHeightTransition(inner)) {
      letGo();
      last = height;
    } else move(height);
  };
  const onEnd = ({ target, propertyName }: TransitionEvent) => {
    if (target === outer && propertyName === "height") letGo();
  };

  if (appear) move(inner.offsetHeight);
  const observer = new ResizeObserver(onResize);
  observer.observe(inner);
  outer.addEventListener("transitionend", onEnd);
  return () => {
    observer.disconnect();
    outer.removeEventListener("transitionend", onEnd);
    letGo();
  };
}

/** Something inside is already moving its own height: whoever holds it should just follow. */
function hasNestedHeightTransition(element: Element): boolean {
  return element.getAnimations({ subtree: true }).some((animation) => {
    if (!(animation instanceof CSSTransition) || !(animation.effect instanceof KeyframeEffect)) return false;
    const { transitionProperty } = animation;
    const moving = animation.effect.target;
    return (
      transitionProperty === "grid-template-rows" ||
      (transitionProperty === "height" && moving instanceof HTMLElement && "grow" in moving.dataset)
    );
  });
}
