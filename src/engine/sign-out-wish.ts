import type { Clock } from "~/packages/engine/clock.ts";
import type { SessionStore } from "./session.ts";

/** Within this time a page repeats a call that failed, or its person reads that it did. */
const readingMs = 2000;

/** Signs out for a page, which `left` tells of when it is gone. */
type SignOut = <Answer>(left: AbortSignal | undefined, call: () => Promise<Answer>) => Promise<Answer>;

/**
 * Whoever signs out and closes the window is signed out, whatever becomes of the call: `leave` runs as soon as nobody
 * would hear of its answer, and a note on the disk has the next start end what this one couldn't. Whoever reads that it
 * failed may stay, and isn't signed out later by surprise.
 */
export function signOutWish(store: SessionStore, leave: () => void, clock: Clock): SignOut {
  let attempt = new AbortController();
  return async (left, call) => {
    attempt.abort();
    const own = new AbortController();
    attempt = own;
    left?.addEventListener("abort", leave, { signal: own.signal });
    await store.noteEnding(true);
    if (left?.aborted) leave();
    try {
      const answer = await call();
      own.abort();
      return answer;
    } catch (error) {
      clock.after(readingMs, () => {
        if (own.signal.aborted || left?.aborted) return;
        own.abort();
        void store.noteEnding(false);
      });
      throw error;
    }
  };
}
