/*
 * Answers reads of a workspace's sessions: one by id, a main one, pages of older ones and a live
 * feed. Threads come from the access helpers, which get the caller or the request context, and the
 * `session` of their view is what goes out. The list and the feed both order by change number,
 * newest first. A client can pass `olderBefore` from the feed as `beforeChange` to the list and go
 * on where the feed was cut.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { openOwnChat, threadFor, threadsOf } from "../agent/access.ts";
import { sessionsTopic } from "../agent/threads.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

type SessionMethods = Pick<
  ServiceImpl<typeof SessionService>,
  "getSession" | "getMainSession" | "listSessions" | "watchWorkspace"
>;

const olderSessions = 50;

/** The chats and tasks of a workspace. */
export function sessionMethods(cloud: Cloud): SessionMethods {
  const { threads } = cloud;
  return {
    getSession({ workspaceId, sessionId }, context) {
      return { session: threadFor(cloud, context, workspaceId, sessionId).view.session };
    },

    getMainSession({ workspaceId, spaceId }, context) {
      const caller = workspaceMemberOf(cloud, context, workspaceId);
      // A Space is looked up only among the threads this caller has, so an unknown Space and one
      // closed to them get the same NotFound. Without a Space, the caller's own chat is opened.
      const thread = spaceId
        ? threadsOf(cloud, caller).find(({ view }) => view.session.main && view.session.spaceId === spaceId)
        : openOwnChat(cloud, caller.workspace, caller.person.id);
      if (!thread) throw refusal(Code.NotFound, "This Space is no longer open to you.");
      return { session: thread.view.session };
    },

    listSessions({ workspaceId, beforeChange }, context) {
      const older = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))
        .map((one) => one.view.session)
        .filter((one) => beforeChange === 0n || one.change < beforeChange)
        .toSorted((one, other) => Number(other.change - one.change));
      // With 51 sessions left, 50 go out and `hasMore` is true; with exactly 50 it is false.
      return { sessions: older.slice(0, olderSessions), hasMore: older.length > olderSessions };
    },

    async *watchWorkspace({ workspaceId, afterChange, recent }, context) {
      let cursor = afterChange;
      const message = () => {
        // Membership is looked up again for each message, so a long-lived stream uses the caller's
        // present role and access.
        const caller = workspaceMemberOf(cloud, context, workspaceId);
        const changed = threadsOf(cloud, caller)
          .map((one) => one.view.session)
          .filter((one) => one.change > cursor)
          .toSorted((one, other) => Number(other.change - one.change));
        const isFirst = cursor === 0n;
        // Only the first message is cut. With `recent` 20 and 35 changed sessions, it carries 20,
        // and `olderBefore` is the change of the 20th.
        const sessions = isFirst && recent > 0 ? changed.slice(0, recent) : changed;
        const hasOlder = sessions.length < changed.length;
        // This must follow the filter above, which still needs the old cursor. It also moves past
        // sessions that were cut off, so later messages won't bring those unless they change
        // again.
        cursor = threads.lastChange();
        return {
          sessions,
          caughtUp: true,
          nextChange: cursor,
          hasOlder,
          olderBefore: hasOlder ? sessions.at(-1)?.change : 0n,
          access: `${caller.member.role}/${caller.member.role}`,
        };
      };
      yield* follow(cloud, context, sessionsTopic(workspaceId), () => [message()], message);
    },
  };
}
