import { useEffect } from "react";
import { setShowingChat } from "~/pages/platform/adapter.ts";

/** Nobody needs a notification about the chat before their eyes. */
export function useShowingChat(sessionId: string): void {
  useEffect(() => {
    setShowingChat(sessionId);
    return () => setShowingChat("");
  }, [sessionId]);
}
