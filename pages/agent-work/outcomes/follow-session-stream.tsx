import { useEffect, useEffectEvent, useRef } from "react";
import { useThread } from "~/pages/threads/thread.ts";
import { useVisibleOnce } from "~/pages/ui/hooks.ts";

interface FollowSessionStreamProps {
  readonly workspaceId: string;
  readonly sessionId: string;
  /** The session can't be followed. */
  readonly onLost: () => void;
}

/** Keeps a session live, from when this place comes near the view, for as long as more must be known of it. */
export function FollowWhenNear(props: FollowSessionStreamProps) {
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useVisibleOnce(place);
  return (
    <>
      <span ref={place} aria-hidden className="block" />
      {isNear && <FollowSessionStream {...props} />}
    </>
  );
}

function FollowSessionStream({ workspaceId, sessionId, onLost }: FollowSessionStreamProps): null {
  const { rejected } = useThread(workspaceId, sessionId, false);
  const tell = useEffectEvent(onLost);
  useEffect(() => {
    if (rejected) tell();
  }, [rejected]);
  return null;
}
