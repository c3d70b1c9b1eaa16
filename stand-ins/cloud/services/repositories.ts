/*
 * Answers which repositories a caller may see and in what role, and streams the changes of one
 * repository. Access is settled through the caller's rank, and a repository without one is left
 * out of lists. The watcher keeps a cursor, the seq of the last event it has accounted for; each
 * round of news sends what lies beyond it and moves it on. A cursor that the kept events can't
 * serve is refused, so the client has to load afresh.
 */
import { randomUUID } from "node:crypto";
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  type EventService,
  type RepositorySchema,
  RepositoryRole,
  type RepositoryService,
  type WatchRepositoryResponseSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import {
  lastSeq,
  rankIn,
  type RepositoryRank,
  repositoryFor,
  repositoryTopic,
} from "../files/repositories.ts";
import type { RepositoryRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

const roles = {
  reader: RepositoryRole.READER,
  writer: RepositoryRole.WRITER,
  manager: RepositoryRole.MANAGER,
} as const;

type WatchMessage = MessageInitShape<typeof WatchRepositoryResponseSchema>;

/** The cursor that asks for changes from now on. */
const fromNow = 2n ** 64n - 1n;

export function repositoryService(cloud: Cloud): ServiceImpl<typeof RepositoryService> {
  return {
    getRepository({ repository: ref }, context) {
      const { repository, caller } = repositoryFor(cloud, context, ref);
      // The assertion relies on repositoryFor letting through only callers who have a rank.
      return { repository: repositoryMessage(repository, rankIn(repository, caller)!) };
    },
    listRepositories({ workspaceId }, context) {
      const caller = workspaceMemberOf(cloud, context, workspaceId);
      return {
        repositories: cloud.state.repositories.flatMap((repository) => {
          // False for a repository of another workspace, and without a value where the caller has
          // no rank; both are dropped below.
          const rank = repository.workspaceId === workspaceId && rankIn(repository, caller);
          return rank ? [repositoryMessage(repository, rank)] : [];
        }),
      };
    },
    issueRetryScope({ repository: ref }, context) {
      // Called only for its access check. The scope is a new random id each time and isn't
      // recorded here.
      repositoryFor(cloud, context, ref);
      return { retryScope: randomUUID() };
    },
  };
}

export function eventService(cloud: Cloud): ServiceImpl<typeof EventService> {
  return {
    async *watchRepository({ repository: ref, afterSeq }, context) {
      const { repository } = repositoryFor(cloud, context, ref);
      // The from-now value is compared as a bigint first, because 2^64 - 1 has no exact Number.
      let cursor = afterSeq === fromNow ? lastSeq(repository) : Number(afterSeq);
      const oldest = repository.events[0]?.seq ?? 1;
      const isForgotten = cloud.switches.forgetsCursor && afterSeq !== fromNow;
      // The switch works once: the first watcher to come with a real cursor is refused and turns
      // it off. One that starts from now leaves it on.
      cloud.switches.forgetsCursor &&= !isForgotten;
      // If the oldest kept event is 5, cursor 4 is fine because 5 comes next, but 3 would miss
      // event 4. With no events, oldest counts as 1, so cursor 0 passes. A cursor beyond the last
      // seq is refused too.
      if (isForgotten || cursor < oldest - 1 || cursor > lastSeq(repository))
        throw refusal(Code.FailedPrecondition, "RESYNC_REQUIRED: these changes are no longer kept");

      const caughtUp = (): WatchMessage => ({ caughtUpSeq: BigInt(cursor) });
      const news = (): readonly WatchMessage[] => {
        // A Space may have left the person out since.
        repositoryFor(cloud, context, ref);
        // There is no await between picking the events and moving the cursor, so no event can slip
        // in between and be skipped.
        const fresh = repository.events.filter((event) => event.seq > cursor);
        cursor = lastSeq(repository);
        const caughtUpSeq = BigInt(cursor);
        // Thumbnail events aren't listed but reported as one flag. Of three fresh events, two of
        // them ThumbnailsReady, one is listed, and as 1 < 3 a second message carries the flag.
        // With nothing fresh, no message is sent.
        const events = fresh
          .filter((event) => event.kind !== "ThumbnailsReady")
          .map(({ kind, nodeId, revisionId }) => ({
            kind,
            nodeId,
            revisionId,
            branchId: repository.branchId,
          }));
        return [
          ...(events.length > 0 ? [{ caughtUpSeq, events }] : []),
          ...(events.length < fresh.length ? [{ caughtUpSeq, thumbnailsReady: true }] : []),
        ];
      };
      yield* follow(cloud, context, repositoryTopic(repository), news, caughtUp);
    },
  };
}

function repositoryMessage(
  repository: RepositoryRecord,
  rank: RepositoryRank,
): MessageInitShape<typeof RepositorySchema> {
  return {
    ref: { workspaceId: repository.workspaceId, repoId: repository.id },
    role: roles[rank],
    labels: repository.kind === "library" ? ["library"] : [],
  };
}
