import { type RefObject, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { taskStepsId } from "~/pages/agent-work/outcomes/task-line.tsx";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";

/** The one task of a chat that shows its steps. */
export interface UnfoldedTask {
  /** `isLikely` tells which of a task's lines opens when the person picked none. */
  readonly isOpen: (taskId: string, lineId: string, isLikely: boolean) => boolean;
  readonly toggle: (taskId: string, lineId: string, open: boolean) => void;
}

interface Unfolding {
  /** Empty for none. */
  readonly taskId: string;
  readonly onUnfold: ((taskId: string) => void) | undefined;
  /** Holds the rows. */
  readonly list: RefObject<HTMLElement | null>;
  /** The chat is drawn with all that is known of it. */
  readonly ready: boolean;
  /** Gets earlier messages, while there are any that aren't on their way. */
  readonly loadEarlier: (() => void) | undefined;
  /** Lets go of the end of the chat, so that the view stays with the task. */
  readonly stay: () => void;
}

const unfoldMs = 350;

export function useUnfoldedTask(unfolding: Unfolding) {
  const { taskId: unfolded, onUnfold, list, ready, loadEarlier, stay } = unfolding;
  const [picked, setPicked] = useState({ taskId: "", lineId: "" });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  // The task whose line has to be found and scrolled to. When a press on its line unfolded it, that isn't needed.
  const sought = useRef("");
  const last = useRef("");
  // The task that was unfolded from here. `unfolded` names it only some renders later.
  const asked = useRef<string>(undefined);
  useEffect(() => {
    if (last.current !== unfolded) {
      last.current = unfolded;
      sought.current = asked.current === unfolded ? "" : unfolded;
      asked.current = undefined;
    }
    if (!ready || !sought.current) return;
    const line = list.current?.querySelector<HTMLElement>(
      `[data-task="${CSS.escape(unfolded)}"][data-unfolded]`,
    );
    if (!line) {
      loadEarlier?.();
      return;
    }
    sought.current = "";
    stay();
    keepCentered(list.current!, line);
  });

  const unfold = useCallback(
    (taskId: string) => {
      asked.current = taskId;
      onUnfold?.(taskId);
    },
    [onUnfold],
  );
  const toggle = useCallback(
    (taskId: string, lineId: string, open: boolean) => {
      clearTimeout(timer.current);
      setPicked({ taskId, lineId: open ? lineId : "" });
      unfold(open ? taskId : "");
      if (!open) return;
      stay();
      timer.current = setTimeout(() => {
        const behavior = prefersReducedMotion() ? "auto" : "smooth";
        document.getElementById(taskStepsId(lineId))?.scrollIntoView({ block: "nearest", behavior });
      }, unfoldMs);
    },
    [unfold, stay],
  );
  return useMemo(
    () => ({
      isOpen: (taskId: string, lineId: string, isLikely: boolean): boolean => {
        if (unfolded !== taskId) return false;
        return picked.taskId === taskId && picked.lineId ? picked.lineId === lineId : isLikely;
      },
      toggle,
      /** Unfolds a task where the person is; nothing scrolls. */
      unfold,
    }),
    [unfolded, picked, toggle, unfold],
  );
}

const unfoldingMs = 1500;

/** Keeps a row in the middle while it grows, until the person scrolls. */
function keepCentered(list: HTMLElement, row: HTMLElement): void {
  // Far from the view nothing is drawn, and what isn't drawn has no size to follow.
  row.scrollIntoView({ block: "center" });
  let last: number | undefined;
  const sizes = new ResizeObserver(() => {
    if (last !== undefined && Math.abs(list.scrollTop - last) > 1) {
      sizes.disconnect();
      return;
    }
    const { top, height } = row.getBoundingClientRect();
    const view = list.getBoundingClientRect();
    list.scrollTop += top + height / 2 - (view.top + view.height / 2);
    last = list.scrollTop;
  });
  sizes.observe(row);
  setTimeout(() => sizes.disconnect(), unfoldingMs);
}
