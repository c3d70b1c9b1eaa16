/*
 * Ties a BottomFollower to the elements of a conversation and hands out its moves as functions
 * that stay the same. One layout effect makes the follower for a session, and the next opens it at
 * the saved row once there is content. React runs them in the order they are written, so the
 * second finds the follower of the first. Leaving a session saves the place and closes the
 * follower.
 */
import { type RefObject, useCallback, useLayoutEffect, useRef } from "react";
import { BottomFollower } from "./bottom-follower.ts";
import { findAnchorRow, saveScrollAnchor } from "./scroll-anchors.ts";

interface ThreadScroll {
  readonly list: RefObject<HTMLDivElement | null>;
  readonly end: RefObject<HTMLDivElement | null>;
  readonly input: RefObject<HTMLDivElement | null>;
  /** Right before the log grows above what the person sees. */
  readonly hold: () => void;
  /** Goes to the end. */
  readonly follow: () => void;
  /** Stops following the end. */
  readonly stay: () => void;
}

/** Opens a conversation where the person left it, and follows it from there. */
export function useThreadScroll(sessionId: string, shown: boolean): ThreadScroll {
  const list = useRef<HTMLDivElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLDivElement>(null);
  const follower = useRef<BottomFollower>(undefined);

  useLayoutEffect(() => {
    // All three elements must be in the first commit, even while nothing is loaded. The cleanup
    // uses parts because the refs may be empty by then.
    const parts = { list: list.current!, end: end.current!, input: input.current! };
    const current = new BottomFollower(parts);
    follower.current = current;
    performance.mark("chat:opened");
    return () => {
      // Saved before close, while the follower still tells whether it was at the end.
      saveScrollAnchor(sessionId, parts.list, current.isSticking);
      current.close();
    };
  }, [sessionId]);
  useLayoutEffect(() => {
    if (!shown) return;
    // Runs again for a new session even if shown stays true, as that session has a fresh follower
    // that was not opened yet.
    follower.current!.open(findAnchorRow(sessionId, list.current!));
    performance.mark("chat:shown");
  }, [sessionId, shown]);
  // Like stay and follow, this needs a mounted thread: before the first layout effect there is no
  // follower, and the call would throw.
  const hold = useCallback(() => follower.current!.note(), []);
  const stay = useCallback(() => {
    follower.current!.isSticking = false;
  }, []);
  const follow = useCallback(() => follower.current!.follow(), []);
  return { list, end, input, hold, stay, follow };
}
