import { type RefObject, useCallback, useLayoutEffect, useRef } from "react";
import { BottomFollower } from "./bottom-follower.ts";
import { findAnchorRow, saveScrollAnchor } from "./scroll-anchors.ts";

interface Places {
  readonly list: RefObject<HTMLElement | null>;
  /** Holds the composer, and what floats above it. */
  readonly input: RefObject<HTMLElement | null>;
}

interface ThreadScroll {
  readonly end: RefObject<HTMLDivElement | null>;
  /** Right before the log grows above what the person sees. */
  readonly hold: () => void;
  /** Goes to the end. */
  readonly follow: () => void;
  /** Stops following the end. */
  readonly stay: () => void;
}

/** Opens a conversation where the person left it, and follows it from there. */
export function useThreadScroll(sessionId: string, shown: boolean, { list, input }: Places): ThreadScroll {
  const end = useRef<HTMLDivElement>(null);
  const follower = useRef<BottomFollower>(undefined);

  useLayoutEffect(() => {
    const parts = { list: list.current!, end: end.current!, input: input.current! };
    const current = new BottomFollower(parts);
    follower.current = current;
    performance.mark("chat:opened");
    return () => {
      saveScrollAnchor(sessionId, parts.list, current.isSticking);
      current.close();
      // The query cache keeps callbacks of a closed view for a while. Through this one, they would keep the whole list.
      follower.current = undefined;
    };
  }, [sessionId, list, input]);
  useLayoutEffect(() => {
    if (!shown) return;
    follower.current!.open(findAnchorRow(sessionId, list.current!));
    performance.mark("chat:shown");
  }, [sessionId, shown, list]);
  const hold = useCallback(() => follower.current?.note(), []);
  const stay = useCallback(() => {
    if (follower.current) follower.current.isSticking = false;
  }, []);
  const follow = useCallback(() => follower.current?.follow(), []);
  return { end, hold, stay, follow };
}
