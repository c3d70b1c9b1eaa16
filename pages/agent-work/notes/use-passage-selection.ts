import { useEffect, useEffectEvent, useState } from "react";
import { type PassageSelection, selectionToPassage } from "./selection-to-passage.ts";

interface PassageSelecting {
  /** A selection was made without the pointer, and waits to be taken. */
  readonly isWaiting: boolean;
  readonly take: () => void;
}

/**
 * Takes what a person selects in a document: at once when the pointer lets go, otherwise when they ask for it, since
 * keys and fingers select bit by bit.
 */
export function usePassageSelection(
  view: HTMLElement | null,
  { onStart, onTake }: { readonly onStart: () => void; readonly onTake: (passage: PassageSelection) => void },
): PassageSelecting {
  const [isWaiting, setWaiting] = useState(false);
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
        if (!isSelecting) setWaiting(selectionToPassage(view) !== undefined);
      },
      { signal },
    );
    return () => closing.abort();
  }, [view]);
  return { isWaiting, take };
}
