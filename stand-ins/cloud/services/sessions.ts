import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { Code, type ConnectError, type ServiceImpl } from "@connectrpc/connect";
import {
  type SessionService,
  type Submission,
  SubmissionSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { threadFor, threadsOf } from "../agent/access.ts";
import { type Agent, isBusy } from "../agent/agent.ts";
import { closeApproval, closeQuestion, hasExpired } from "../agent/asks.ts";
import { processTopic } from "../agent/processes.ts";
import { preparedPreview } from "../files/sample-contents.ts";
import { soundPeaks } from "../agent/sounds.ts";
import {
  type Process,
  sessionsTopic,
  type Thread,
  threadTopic,
  type WatchMessage,
} from "../agent/threads.ts";
import { addBotFiles } from "../bot-files.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { readContent } from "../files/contents.ts";
import { openRepository, repositoryFor } from "../files/repositories.ts";
import { nodeAtPath, treeAt } from "../files/tree.ts";
import { refusal } from "../refusal.ts";
import { follow } from "../streams.ts";

const pageSizeLimit = 1_000;
const olderSessions = 50;
/** Bytes that hold less than a word. */
const shortRecording = 2_000;

export function sessionService(cloud: Cloud, agent: Agent): ServiceImpl<typeof SessionService> {
  const { threads } = cloud;

  /** Changes a message that waits to be read. */
  const changeHeld = (
    thread: Thread,
    submissionId: string,
    change: (held: Submission) => readonly Submission[],
  ) => {
    const { submissions } = thread.view;
    if (!submissions.some((one) => one.id === submissionId))
      throw refusal(Code.NotFound, "This message has been read already.");
    threads.update(thread, {
      submissions: submissions.flatMap((one) => (one.id === submissionId ? change(one) : [one])),
    });
    agent.wake(thread);
  };

  return {
    getSession({ workspaceId, sessionId }, context) {
      return { session: threadFor(cloud, context, workspaceId, sessionId).view.session };
    },

    getMainSession({ workspaceId, spaceId }, context) {
      const caller = workspaceMemberOf(cloud, context, workspaceId);
      const known = threadsOf(cloud, caller).find(
        ({ view }) => view.session.main && view.session.spaceId === spaceId,
      );
      if (!known && spaceId) throw refusal(Code.NotFound, "This Space is no longer open to you.");
      const { id: personId } = caller.person;
      if (!spaceId) openRepository(cloud, workspaceId, "personal", personId);
      if (!known) addBotFiles(cloud, caller.workspace, personId);
      const thread = known ?? threads.add({ workspaceId, personId }, { main: true });
      return { session: thread.view.session };
    },

    listSessions({ workspaceId, beforeChange }, context) {
      const older = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))
        .map((one) => one.view.session)
        .filter((one) => beforeChange === 0n || one.change < beforeChange)
        .toSorted((one, other) => Number(other.change - one.change));
      return { sessions: older.slice(0, olderSessions), hasMore: older.length > olderSessions };
    },

    async *watchWorkspace({ workspaceId, afterChange, recent }, context) {
      let cursor = afterChange;
      const message = () => {
        const caller = workspaceMemberOf(cloud, context, workspaceId);
        const changed = threadsOf(cloud, caller)
          .map((one) => one.view.session)
          .filter((one) => one.change > cursor)
          .toSorted((one, other) => Number(other.change - one.change));
        const isFirst = cursor === 0n;
        const sessions = isFirst && recent > 0 ? changed.slice(0, recent) : changed;
        const hasOlder = sessions.length < changed.length;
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

    listEntries({ workspaceId, sessionId, beforeSeq, afterSeq, pageSize }, context) {
      const { log } = threadFor(cloud, context, workspaceId, sessionId);
      const size = Math.min(pageSize || 100, pageSizeLimit);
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
      const leave = threads.follow(thread, (message) => void news.push(message));
      const read = () => {
        // A Space may have left the person out since.
        threadFor(cloud, context, workspaceId, sessionId);
        return news.splice(0).map((message) => {
          if (!message) throw refusal(Code.Unavailable, "The connection was lost.");
          return message;
        });
      };
      const word = (): WatchMessage => entriesMessage([], log.length());
      const start = afterSeq === 0n && tail > 0 ? Math.max(log.length() - tail, 0) : Number(afterSeq);
      news.push(
        ...entryPages(thread, start, afterSeq === 0n && start > 0),
        { body: { case: "view", value: threads.wholeView(thread) } },
        ...(replay
          ? threads.unlogged(thread).map((delta): WatchMessage => ({ body: { case: "delta", value: delta } }))
          : []),
      );
      try {
        yield* follow(cloud, context, threadTopic(thread), read, word);
      } finally {
        leave();
      }
    },

    sendMessage(request, context) {
      const { workspaceId, sessionId, requestId, text, attachments, annotations, ui, value, draft } = request;
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      if (!requestId) throw refusal(Code.InvalidArgument, "This message has no name of its own.");
      if (!text.trim() && attachments.length === 0 && value === undefined)
        throw refusal(Code.InvalidArgument, "Write something first.");
      if (thread.requestIds.has(requestId)) return {};
      thread.requestIds.add(requestId);
      thread.openFile = request.viewing?.file ?? "";
      const submission = create(SubmissionSchema, {
        id: randomUUID(),
        requestId,
        text,
        attachments: attachments.map((one) => one.path),
        annotations,
        ui,
        value,
        draft,
        author: workspaceMemberOf(cloud, context, workspaceId).person.id,
        queued: request.queue && isBusy(thread.view.session.turn),
      });
      threads.update(thread, { submissions: [...thread.view.submissions, submission] });
      agent.wake(thread);
      return {};
    },

    editSubmission({ workspaceId, sessionId, submissionId, text }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      changeHeld(thread, submissionId, (held) => [{ ...held, text }]);
      return {};
    },

    steerSubmission({ workspaceId, sessionId, submissionId }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      changeHeld(thread, submissionId, (held) => [{ ...held, queued: false }]);
      return {};
    },

    withdrawSubmission({ workspaceId, sessionId, submissionId }, context) {
      changeHeld(threadFor(cloud, context, workspaceId, sessionId), submissionId, () => []);
      return {};
    },

    abortTurn({ workspaceId, turnId }, context) {
      const thread = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId)).find(
        (one) => one.view.session.turn?.id === turnId,
      );
      if (thread) agent.stop(thread);
      return {};
    },

    answerQuestion({ workspaceId, questionId, answer, value, dismiss }, context) {
      for (const thread of threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))) {
        const question = thread.view.questions.find((one) => one.id === questionId);
        if (!question) continue;
        if (!dismiss && !answer.trim() && value === undefined)
          throw refusal(Code.InvalidArgument, "Write an answer first, or skip the question.");
        closeQuestion(
          cloud,
          thread,
          question,
          dismiss ? "skipped" : "answered",
          dismiss ? "" : answer,
          value,
        );
        return {};
      }
      throw notPending("This question has been answered already.");
    },

    decideApproval({ workspaceId, approvalId, approve, forTask }, context) {
      for (const thread of threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))) {
        const approval = thread.view.approvals.find((one) => one.id === approvalId);
        if (!approval) continue;
        if (hasExpired(cloud, approval)) break;
        if (approve && forTask && approval.allowForTask)
          thread.allowed = [...thread.allowed, String(approval.card?.kind)];
        closeApproval(cloud, thread, approval, approve ? "approved" : "denied");
        return {};
      }
      throw notPending("This request is no longer waiting for an answer.");
    },

    async *watchOutput({ workspaceId, sessionId, processId, afterOffset }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      let offset = Number(afterOffset);
      let hasEnded = false;
      const message = () => {
        const process = thread.processes.get(processId) ?? loggedProcess(thread, processId);
        if (!process) throw refusal(Code.NotFound, "This command’s output isn’t available.");
        const start = Math.min(offset, process.output.length);
        offset = process.output.length;
        hasEnded = process.state !== "running";
        return {
          offset: BigInt(start),
          text: process.output.slice(start),
          endOffset: BigInt(offset),
          ended: hasEnded,
        };
      };
      for await (const news of follow(cloud, context, processTopic(processId), () => [message()], message)) {
        yield news;
        if (hasEnded) return;
      }
    },

    cancelCommand({ workspaceId, processId }, context) {
      const process = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId))
        .map((thread) => thread.processes.get(processId))
        .find((one) => one !== undefined);
      if (!process) throw refusal(Code.NotFound, "This command is no longer running.");
      if (process.state === "running") process.state = "cancelled";
      cloud.changes.announce(processTopic(processId));
      return {};
    },

    transcribeDictation({ workspaceId, audio, format }, context) {
      workspaceMemberOf(cloud, context, workspaceId);
      if (!context.requestHeader.get("content-type")?.startsWith("application/proto"))
        throw refusal(Code.InvalidArgument, "Sound can only be sent as it is.");
      if (!["webm", "ogg", "m4a"].includes(format))
        throw refusal(Code.InvalidArgument, "This kind of recording can’t be transcribed.");
      return { text: audio.length < shortRecording ? "" : "Make the opening shot a little slower." };
    },

    getSoundPeaks({ workspaceId, repositoryId, path, revisionId }, context) {
      const ref = { $typeName: "zumo.zmfs.v1.RepositoryRef", workspaceId, repoId: repositoryId } as const;
      const { repository } = repositoryFor(cloud, context, ref);
      const index = repository.revisions.findIndex((one) => one.id === revisionId);
      const tree = treeAt(repository, index < 0 ? undefined : index);
      const node = nodeAtPath(tree, repository.rootId, path);
      const admission = cloud.state.admissions[node?.admissionId ?? ""];
      if (!admission) throw refusal(Code.NotFound, "This file is no longer here.");
      return preparedPreview(admission.contentId).peaks ?? soundPeaks(readContent(cloud, admission));
    },
  };
}

function notPending(message: string): ConnectError {
  return refusal(Code.FailedPrecondition, message, { errorCode: "not_pending" });
}

/** The output of a command that ran before the service was started. */
function loggedProcess({ log }: Thread, processId: string): Process | undefined {
  for (let end = log.length(); end > 0; end -= pageSizeLimit)
    for (const { body } of log.between(Math.max(end - pageSizeLimit, 0), end))
      if (body.case === "toolResult" && body.value.process?.id === processId)
        return { output: body.value.process.output, state: "ended" };
  return undefined;
}

/** The entries after a place, in pieces that a connection takes well. */
function entryPages(thread: Thread, start: number, hasEarlier: boolean): readonly WatchMessage[] {
  const length = thread.log.length();
  const pages: WatchMessage[] = [];
  for (let from = start; from < length; from += pageSizeLimit) {
    const until = Math.min(from + pageSizeLimit, length);
    pages.push(entriesMessage(thread.log.between(from, until), until, hasEarlier, until === length));
  }
  return pages.length > 0 ? pages : [entriesMessage([], length, hasEarlier)];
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
