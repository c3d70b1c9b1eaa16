/*
 * Replays a fixed list of hover, pick, focus and typing steps on whatever card is rendered inside
 * a wrapper div. The effect looks for elements marked data-answer, waiting with a MutationObserver
 * while there are none, then sets one timer per step. Each timer hands its step to play, which
 * looks up its target in the DOM at that moment, so a step can act on what an earlier one brought
 * up.
 */
import { type ReactNode, useEffect, useRef } from "react";

/** What a person would do on a question card. Answers are counted from 0. */
export type AnswerStep =
  | { readonly act: "hover" | "pick"; readonly answer: number }
  | { readonly act: "open" }
  | { readonly act: "type"; readonly text: string };

interface ScriptedAnswerDriverProps {
  readonly steps: readonly AnswerStep[];
  readonly children: ReactNode;
}

const betweenStepsMs = 50;

/** Plays the steps on the question card inside it, once its answers are there. */
export function ScriptedAnswerDriver({ steps, children }: ScriptedAnswerDriverProps) {
  const container = useRef<HTMLDivElement>(null);
  // Keeps the steps of the first render, so a new array from the parent neither restarts nor
  // changes the script.
  const script = useRef(steps);
  // Set when a step fires, not when the timers are made. Strict Mode's extra cleanup clears the
  // timers before that, and the second run of the effect can then start the script afresh.
  const hasStarted = useRef(false);
  useEffect(() => {
    const card = container.current;
    if (!card || hasStarted.current) return undefined;
    let timers: readonly ReturnType<typeof setTimeout>[] = [];
    const start = (): boolean => {
      if (answersOf(card).length === 0) return false;
      // Steps 0, 1 and 2 fire after 0, 50 and 100 ms.
      timers = script.current.map((step, index) =>
        setTimeout(() => {
          hasStarted.current = true;
          play(card, step);
        }, index * betweenStepsMs),
      );
      return true;
    };
    const watcher = new MutationObserver(() => {
      if (start()) watcher.disconnect();
    });
    if (!start()) watcher.observe(card, { childList: true, subtree: true });
    return () => {
      watcher.disconnect();
      timers.forEach(clearTimeout);
    };
  }, []);
  return <div ref={container}>{children}</div>;
}

function answersOf(card: Element): readonly HTMLElement[] {
  return [...card.querySelectorAll<HTMLElement>("[data-answer]")];
}

function play(card: Element, step: AnswerStep): void {
  const field = card.querySelector<HTMLElement>(".work-ask-other [contenteditable]");
  switch (step.act) {
    case "hover": {
      // With three answers, index 3 finds none and falls back to the form around the free-text
      // field.
      const pointed = answersOf(card)[step.answer] ?? field?.closest("form");
      pointed?.setAttribute("data-hover", "");
      return;
    }
    case "pick":
      answersOf(card)[step.answer]?.click();
      return;
    case "open":
      field?.focus();
      return;
    case "type":
      field?.focus();
      // The one way in which the field's editor takes a text as typed.
      document.execCommand("insertText", false, step.text);
      return;
    default:
      step satisfies never;
  }
}
