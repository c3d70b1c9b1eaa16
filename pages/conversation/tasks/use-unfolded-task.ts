import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { taskStepsId } from "~/pages/agent-work/outcomes/task-line.tsx";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";

/** The one task of a chat that shows its steps. */
export interface UnfoldedTask {
  /** `isLikely` tells which of a task's lines opens when the person picked none. */
  readonly isOpen: (taskId: string, lineId: string, isLikely: boolean) => boolean;
  readonly toggle: (taskId: string, lineId: string, open: boolean) => void;
}

const unfoldMs = 350;

export function useUnfoldedTask(
  unfolded: string,
  onUnfold: ((taskId: string) => void) | undefined,
  /** Lets go of the end of the chat, so that the view stays with the task. */
  stay: () => void,
): UnfoldedTask {
  const [picked, setPicked] = useState({ taskId: "", lineId: "" });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const toggle = useCallback(
    (taskId: string, lineId: string, open: boolean) => {
      clearTimeout(timer.current);
      setPicked({ taskId, lineId: open ? lineId : "" });
      onUnfold?.(open ? taskId : "");
      if (!open) return;
      stay();
      timer.current = setTimeout(() => {
        const behavior = prefersReducedMotion() ? "auto" : "smooth";
        document.getElementById(taskStepsId(lineId))?.scrollIntoView({ block: "nearest", behavior });
      }, unfoldMs);
    },
    [onUnfold, stay],
  );
  return useMemo(
    () => ({
      isOpen: (taskId, lineId, isLikely) => {
        if (unfolded !== taskId) return false;
        return picked.taskId === taskId && picked.lineId ? picked.lineId === lineId : isLikely;
      },
      toggle,
    }),
    [unfolded, picked, toggle],
  );
}
