import { easing, mayAnimate } from "./animation.ts";

interface Swap {
  /** The state to be shown in the end: it may change while the swap runs. */
  heading: string;
  hasSwitched: boolean;
}

const swapMs = 310;
const switchMs = 108;
const swaps = new WeakMap<HTMLElement, Swap>();

/** Shows another state in a state mark. The mark shrinks away and comes back as the new one. */
export function setState(mark: HTMLElement | null | undefined, state: string, progress?: number): void {
  if (!mark) return;
  mark.toggleAttribute("data-progress", progress !== undefined);
  if (progress !== undefined) mark.style.setProperty("--value", `${Math.round(progress * 100)}%`);

  const running = swaps.get(mark);
  const before = running?.heading ?? mark.dataset["state"];
  if (before === state) return;
  if (running) {
    running.heading = state;
    if (running.hasSwitched) mark.dataset["state"] = state;
  } else if (before && drawingOf(before) !== drawingOf(state) && mayAnimate(mark)) startSwap(mark, state);
  else mark.dataset["state"] = state;
}

function startSwap(mark: HTMLElement, state: string): void {
  const swap: Swap = { heading: state, hasSwitched: false };
  swaps.set(mark, swap);
  const switchOver = () => {
    swap.hasSwitched = true;
    mark.dataset["state"] = swap.heading;
  };
  const atSwitch = setTimeout(switchOver, switchMs);
  const end = () => {
    clearTimeout(atSwitch);
    switchOver();
    swaps.delete(mark);
  };
  const frames = [{}, { opacity: 0, scale: "0.6", offset: 0.35 }, {}];
  mark.animate(frames, { duration: swapMs, easing }).finished.then(end, end);
}

function drawingOf(state: string): string {
  return state === "checking" ? "working" : state;
}
