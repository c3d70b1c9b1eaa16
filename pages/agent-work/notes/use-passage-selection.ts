import { useEffect, useEffectEvent, useState } from "react";
import { type Passage, selectParagraph } from "./select-paragraph.ts";
import { type PassageSelection, selectionToPassage } from "./selection-to-passage.ts";

interface PassageSelecting {
  /** A selection was made without the pointer, and waits to be taken. */
  readonly isWaiting: boolean;
  readonly take: () => void;
  /** The words of the paragraph that the last key has selected. */
  readonly said: string;
}

const steps: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 };

/**
 * Takes what a person selects in a document: at once when the pointer lets go, otherwise when they ask for it, since
 * keys and fingers select bit by bit. The arrow keys go from paragraph to paragraph, and Enter takes what is selected.
 */
export function usePassageSelection(
  view: HTMLElement | null,
  { onStart, onTake }: { readonly onStart: () => void; readonly onTake: (passage: PassageSelection) => void },
): PassageSelecting {
  const [isWaiting, setWaiting] = useState(false);
  const [said, setSaid] = useState("");
  const take = () => {
    const passage = view && selectionToPassage(view);
    if (passage) onTake(passage);
  };
  const start = useEffectEvent(onStart);
  const end = useEffectEvent(take);
  useEffect(() => {
    if (!view) return undefined;
    const closing = new AbortController();
    const { signal } = closing;
    let isSelecting = false;
    /** Outlasts the note on it, so that the keys go on from there. */
    let last: Passage | undefined;
    view.addEventListener(
      "pointerdown",
      ({ pointerType, button, target }) => {
        if (pointerType === "touch" || button !== 0 || (target as Element).closest("button")) return;
        isSelecting = true;
        // Lets the pointer pass through the numbers of notes in the text, which would interrupt the selection.
        view.dataset["selecting"] = "";
        setWaiting(false);
        start();
      },
      { signal },
    );
    const stop = () => {
      isSelecting = false;
      delete view.dataset["selecting"];
    };
    window.addEventListener(
      "pointerup",
      () => {
        if (!isSelecting) return;
        stop();
        end();
      },
      { signal },
    );
    // When a selected text is dragged, the browser cancels the pointer, and there is no "pointerup".
    window.addEventListener("pointercancel", stop, { signal });
    document.addEventListener(
      "selectionchange",
      () => {
        const passage = selectionToPassage(view);
        last = passage ?? last;
        if (!isSelecting) setWaiting(passage !== undefined);
      },
      { signal },
    );
    view.addEventListener(
      "keydown",
      (event) => {
        const { key, target, altKey, ctrlKey, metaKey, shiftKey } = event;
        if (key.startsWith("Arrow")) start();
        // With Shift, the browser itself makes the selection longer or shorter.
        if (altKey || ctrlKey || metaKey || shiftKey || (target as Element).closest("a, button")) return;
        const step = steps[key];
        const paragraph = step && selectParagraph(view, last, step);
        if (paragraph) {
          // The next key may come before the browser tells of the selection.
          last = paragraph;
          setSaid(paragraph.words);
        } else if (key === "Enter") end();
        // At the end of the text, it scrolls as far as it goes.
        else return;
        event.preventDefault();
      },
      { signal },
    );
    return () => closing.abort();
  }, [view]);
  return { isWaiting, take, said };
}
