import { useThread } from "~/pages/conversation/live/thread.ts";

interface FollowSessionStreamProps {
  readonly workspaceId: string;
  readonly sessionId: string;
}

/** Keeps a session live for as long as something on the screen needs to know more of it. */
export function FollowSessionStream({ workspaceId, sessionId }: FollowSessionStreamProps): null {
  useThread(workspaceId, sessionId, false);
  return null;
}
