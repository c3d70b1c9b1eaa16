/*
 * Animates example prompts in a box that only looks like a composer. The turn picks the prompt,
 * and a layout effect types it character by character straight into two spans, then waits and
 * raises the turn, which starts the effect again for the next prompt. A ref shared with the
 * pointer handlers holds the change back while the pointer is over the box.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { AddIcon, DictateIcon, SendIcon } from "~/pages/ui/icons.tsx";

/**
 * A prompt of 10 characters takes 10 steps of 22 ms, so 220 ms, and then stands for 2600 ms.
 */
const promptTypingTimings = { characterMs: 22, nextPromptMs: 2600 };

interface ExamplePromptBoxProps {
  /** Stands before every prompt. */
  readonly chip: ReactNode;
  readonly prompts: readonly string[];
}

/** Shows what could be asked, typed one prompt after the other into what looks like a composer. */
export function ExamplePromptBox({ chip, prompts }: ExamplePromptBoxProps) {
  const [turn, setTurn] = useState(0);
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)");
  // The turn only grows, and the remainder wraps it: with 3 prompts, turn 4 shows the one at index
  // 1. Without prompts the index is NaN, and the text falls back to empty.
  const prompt = prompts[turn % prompts.length] ?? "";
  const typed = useRef<HTMLSpanElement>(null);
  const rest = useRef<HTMLSpanElement>(null);
  // Kept in a ref because state would render the box anew whenever the pointer enters or leaves.
  const hover = useRef({ isOver: false, resume: () => {} });

  const isAlone = prompts.length < 2;
  // A layout effect fills the spans before the browser paints, so they are never seen empty in
  // place of the first prompt.
  useLayoutEffect(() => {
    // Written past React, which would render the box anew for each character.
    const write = (count: number) => {
      if (typed.current) typed.current.textContent = prompt.slice(0, count);
      // The part not typed yet stays in the line invisibly, so words don't jump to another line as
      // they grow. "Plan trip" at count 4 is split into "Plan" and " trip".
      if (rest.current) rest.current.textContent = prompt.slice(count);
    };
    // With reduced motion the whole prompt stands at once, and no timer ever moves on to another.
    if (isStill) {
      write(prompt.length);
      return undefined;
    }
    // The first prompt appears complete and goes straight to the pause; only later ones are typed
    // from nothing.
    let length = turn === 0 ? prompt.length : 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = () => {
      hover.current.resume = () => {};
      timer = setTimeout(() => {
        // If the pause ends under the pointer, the turn stays and a new pause is left for the
        // pointer's leaving to start. The prompt thus stands for another full 2600 ms after that.
        if (hover.current.isOver) hover.current.resume = wait;
        else setTurn(turn + 1);
      }, promptTypingTimings.nextPromptMs);
    };
    const type = () => {
      write(length);
      length += 1;
      if (length <= prompt.length) timer = setTimeout(type, promptTypingTimings.characterMs);
      else if (!isAlone) wait();
    };
    type();
    // The variable holds the latest timer, whether of typing or of waiting, so one call stops the
    // chain.
    return () => clearTimeout(timer);
  }, [isStill, isAlone, turn, prompt]);

  // Assistive technology gets one image labelled with the whole prompt instead of changing
  // characters. Invisible copies of all prompts share one grid cell with the typed line, so the
  // box keeps the height of the tallest.
  return (
    <div
      role="img"
      aria-label={`Example prompt: ${prompt}`}
      className="rounded-3xl bg-card p-3 text-sm shadow-ui-card select-none"
      onPointerEnter={() => {
        hover.current.isOver = true;
      }}
      onPointerLeave={() => {
        hover.current.isOver = false;
        hover.current.resume();
      }}
    >
      <div className="grid px-1 py-0.5 wrap-anywhere *:[grid-area:1/1]">
        {prompts.map((one) => (
          <p key={one} className="invisible">
            {chip} {one}
          </p>
        ))}
        <p>
          {chip} <span ref={typed} />
          <span className="-me-px inline-block h-[1em] w-px bg-accent align-[-0.125em]" />
          <span ref={rest} className="invisible" />
        </p>
      </div>
      <div className="mt-2 flex items-center gap-1">
        <span className={decorativeButtonClass("ghost")}>
          <AddIcon />
        </span>
        <span className={`ms-auto ${decorativeButtonClass("ghost")}`}>
          <DictateIcon />
        </span>
        <span className={decorativeButtonClass("primary")}>
          <SendIcon />
        </span>
      </div>
    </div>
  );
}

/**
 * These are spans that borrow the look of buttons; they take no pointer events and can't be
 * focused.
 */
function decorativeButtonClass(variant: "ghost" | "primary"): string {
  return buttonVariants({ variant, size: "sm", iconOnly: true, round: true, class: "pointer-events-none" });
}
