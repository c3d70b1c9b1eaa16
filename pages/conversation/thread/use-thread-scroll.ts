import { type RefObject, useCallback, useLayoutEffect, useRef } from "react";
import type { Entry } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { BottomFollower } from "./bottom-follower.ts";
import { findAnchorRow, firstVisibleRow, saveScrollAnchor } from "./scroll-anchors.ts";

interface ThreadScroll {
  readonly list: RefObject<HTMLDivElement | null>;
  readonly end: RefObject<HTMLDivElement | null>;
  readonly input: RefObject<HTMLDivElement | null>;
  /** Keeps the first visible row in its place while the log grows above it. */
  readonly hold: () => void;
  /** Goes to the end. */
  readonly follow: () => void;
  /** Stops following the end. */
  readonly stay: () => void;
}

/** Opens a conversation where the person left it, and follows it from there. */
export function useThreadScroll(sessionId: string, shown: boolean, entries: readonly Entry[]): ThreadScroll {
  const list = useRef<HTMLDivElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLDivElement>(null);
  const follower = useRef<BottomFollower>(undefined);
  const held = useRef<() => void>(undefined);

  useLayoutEffect(() => {
    const parts = { list: list.current!, end: end.current!, input: input.current! };
    const current = new BottomFollower(parts);
    follower.current = current;
    performance.mark("chat:opened");
    return () => {
      saveScrollAnchor(sessionId, parts.list, current.isSticking);
      current.close();
    };
  }, [sessionId]);
  useLayoutEffect(() => {
    if (!shown) return;
    follower.current!.open(findAnchorRow(sessionId, list.current!));
    performance.mark("chat:shown");
  }, [sessionId, shown]);
  useLayoutEffect(() => {
    // Only a log that has grown lets go of the row: the hold came right before it did.
    if (entries.length) held.current?.();
    held.current = undefined;
  }, [entries]);

  const hold = useCallback(() => {
    const row = firstVisibleRow(list.current!);
    held.current = row && follower.current!.hold(row);
  }, []);
  const stay = useCallback(() => {
    follower.current!.isSticking = false;
  }, []);
  const follow = useCallback(() => follower.current!.follow(), []);
  return { list, end, input, hold, stay, follow };
}
