import { type RefObject, useLayoutEffect } from "react";

interface Caret {
  readonly nodeId: string;
  readonly start: number;
  readonly end: number;
}

let left: Caret | undefined;

/** Whoever writes in a file goes on where they were when its editor is drawn anew, as it is after a look at another tab. */
export function useKeptCaret(field: RefObject<HTMLTextAreaElement | null>, nodeId: string | undefined): void {
  useLayoutEffect(() => {
    const area = field.current;
    if (!area || nodeId === undefined) return undefined;
    if (left?.nodeId === nodeId) area.setSelectionRange(left.start, left.end);
    return () => {
      left = { nodeId, start: area.selectionStart, end: area.selectionEnd };
    };
  }, [field, nodeId]);
}
