import { type RefObject, useLayoutEffect, useRef } from "react";
import { type KeptSelection, selectAgain, selectionIn } from "./kept-selection.ts";

interface Landing {
  /** Of the streamed reply, when it went away. */
  readonly height: number;
  readonly selected: KeptSelection | undefined;
  /** When the reply had begun to open, and when it went away. */
  readonly since: number;
  readonly left: number;
}

const landingMs = 100;

/** By message: the streamed replies whose place the finished message is about to take. */
const replyLandings = new Map<string, Landing>();

export function leaveReply(messageId: string, reply: HTMLElement, since: number): void {
  const now = performance.now();
  for (const [id, { left }] of replyLandings) if (now - left > landingMs) replyLandings.delete(id);
  replyLandings.set(messageId, {
    height: reply.offsetHeight,
    selected: selectionIn(reply),
    since,
    left: now,
  });
}

/** Lets a finished message go on from the height that its streamed reply had reached, with the same words selected. */
export function useReplyLanding(messageId: string): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const box = ref.current;
    const landing = replyLandings.get(messageId);
    replyLandings.delete(messageId);
    if (!box || !landing || performance.now() - landing.left > landingMs) return undefined;
    if (landing.selected) selectAgain(box, landing.selected);
    return land(box, landing);
  }, [messageId]);
  return ref;
}

function land(box: HTMLElement, { height, since }: Landing): (() => void) | undefined {
  const durationMs = Number.parseFloat(getComputedStyle(box).getPropertyValue("--duration-base"));
  const age = performance.now() - since;
  const full = box.offsetHeight;
  if (height >= full - 0.5 && age >= durationMs) return undefined;

  const letGo = () => {
    delete box.dataset["landing"];
    box.style.height = "";
    box.style.animationDelay = "";
  };
  box.dataset["landing"] = "";
  box.style.animationDelay = `${-age}ms`;
  box.style.height = `${height}px`;
  // Asking for the box makes the browser draw the start.
  box.getBoundingClientRect();
  box.style.height = `${full}px`;
  // Where the height is the same already, or out of view, nothing moves and no event would tell that it is over.
  const moves = box.getAnimations().filter((move) => move instanceof CSSTransition);
  void Promise.allSettled(moves.map(({ finished }) => finished)).then(letGo);
  return letGo;
}
