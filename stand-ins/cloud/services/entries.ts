/*
 * Serves a thread's log in pages and as a live stream. Entry n is at place n - 1 of the log, so a
 * number given as "after" is also the place where reading starts. A watcher first gets the logged
 * entries, then the thread's view and whatever was queued meanwhile, and from then on news as
 * follow reads it.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { listedAtOnce } from "~/packages/agreed/limits.ts";
import type { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { threadFor } from "../agent/access.ts";
import type { Thread } from "../agent/thread.ts";
import { threadTopic, type WatchMessage } from "../agent/threads.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

type EntryMethods = Pick<ServiceImpl<typeof SessionService>, "listEntries" | "watchSession">;

/** So many entries go out at once, and the next ones are read while these are on their way. */
const pieceSize = 250;

/** What was said and done in a thread, and what is being said. */
export function entryMethods(cloud: Cloud): EntryMethods {
  const { threads } = cloud;
  return {
    listEntries({ workspaceId, sessionId, beforeSeq, afterSeq, pageSize }, context) {
      const { log } = threadFor(cloud, context, workspaceId, sessionId);
      const size = Math.min(pageSize || 100, listedAtOnce);
      // A beforeSeq above 0 wins over afterSeq. With 251 and a size of 100, places 150 to 249 go
      // out, which are entries 151 to 250, and nextSeq is 151, ready to be the next beforeSeq.
      if (beforeSeq > 0n) {
        const end = Number(beforeSeq) - 1;
        const start = Math.max(end - size, 0);
        return { entries: log.between(start, end), hasMore: start > 0, nextSeq: BigInt(start + 1) };
      }
      const start = Number(afterSeq);
      const end = Math.min(start + size, log.length());
      return { entries: log.between(start, end), hasMore: end < log.length(), nextSeq: BigInt(end) };
    },

    async *watchSession({ workspaceId, sessionId, afterSeq, tail, replay }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      const { log } = thread;
      const news: (WatchMessage | undefined)[] = [];
      // Listening starts before the first page goes out, because news can arrive while pages are
      // being sent. It waits in the queue.
      const leave = threads.follow(thread, (message) => void news.push(message));
      const read = () => {
        // A Space may have left the person out since.
        threadFor(cloud, context, workspaceId, sessionId);
        // Empties the array in place, as the listener keeps pushing to the same one. An undefined
        // message ends the stream as a lost connection.
        return news.splice(0).map((message) => {
          if (!message) throw refusal(Code.Unavailable, "The connection was lost.");
          return message;
        });
      };
      const word = (): WatchMessage => entriesMessage([], log.length());
      // A tail counts only without afterSeq: 50 of 320 entries start at 270.
      const start = afterSeq === 0n && tail > 0 ? Math.max(log.length() - tail, 0) : Number(afterSeq);
      // Fixes where the pages end; later entries arrive as news.
      const logged = log.length();
      news.push(
        { body: { case: "view", value: threads.wholeView(thread) } },
        ...(replay
          ? threads.unlogged(thread).map((delta): WatchMessage => ({ body: { case: "delta", value: delta } }))
          : []),
      );
      try {
        yield* entryPages(thread, start, logged, afterSeq === 0n && start > 0);
        yield* follow(cloud, context, threadTopic(thread), read, word);
      } finally {
        // Also runs when the watcher goes away midway, so no listener stays behind.
        leave();
      }
    },
  };
}

/** The entries between two places, in pieces that a connection takes well, each read when the one before is out. */
function* entryPages(
  thread: Thread,
  start: number,
  end: number,
  hasEarlier: boolean,
): Iterable<WatchMessage> {
  let from = start;
  // Runs at least once, so an empty range still sends a message that says the watcher has caught
  // up. 600 entries go as 250, 250 and 100, and only the last is marked so.
  do {
    const until = Math.min(from + pieceSize, end);
    yield entriesMessage(thread.log.between(from, until), until, hasEarlier, until === end);
    from = until;
  } while (from < end);
}

function entriesMessage(
  entries: ReturnType<Thread["log"]["between"]>,
  end: number,
  hasEarlier = false,
  caughtUp = true,
): WatchMessage {
  return {
    body: { case: "entries", value: { entries, nextSeq: BigInt(end), hasEarlier, caughtUp } },
  };
}
