/*
 * Takes in what people write to the agent, changes or withdraws messages that still wait, and
 * stops a running turn. Waiting messages live in thread.view.submissions; a change replaces that
 * list through threads.update and then wakes the agent, so the update has to come first. Editing
 * and withdrawing go through changeOwn, which puts an author check around changeHeld, while
 * steering uses changeHeld directly.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type SessionService,
  type Submission,
  SubmissionSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { threadFor, threadsOf } from "../agent/access.ts";
import { type Agent, isBusy } from "../agent/agent.ts";
import type { Thread } from "../agent/thread.ts";
import { workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { refusal } from "../refusal.ts";

type MessageMethods = Pick<
  ServiceImpl<typeof SessionService>,
  "sendMessage" | "editSubmission" | "steerSubmission" | "withdrawSubmission" | "abortTurn"
>;

interface HeldMessage {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly submissionId: string;
}

/** What people write to the agent, and how they stop it. */
export function messageMethods(cloud: Cloud, agent: Agent): MessageMethods {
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
    // The change returns a list, so one entry replaces the message in its place and an empty list
    // drops it. The other messages keep their order.
    threads.update(thread, {
      submissions: submissions.flatMap((one) => (one.id === submissionId ? change(one) : [one])),
    });
    agent.wake(thread);
  };

  /** Nobody says anything in somebody else's name. What a chat wrote to its task belongs to all who are there. */
  const changeOwn = (
    context: HandlerContext,
    { workspaceId, sessionId, submissionId }: HeldMessage,
    change: (held: Submission) => readonly Submission[],
  ) => {
    const { person } = workspaceMemberOf(cloud, context, workspaceId);
    // The author is checked inside the callback, once the message is known to be waiting, so an
    // unknown id gives NotFound and not PermissionDenied. A refusal thrown here interrupts the
    // building of the new list, before threads.update is called, and leaves the thread as it was.
    changeHeld(threadFor(cloud, context, workspaceId, sessionId), submissionId, (held) => {
      if (held.author !== person.id && !held.author.startsWith("parent:"))
        throw refusal(Code.PermissionDenied, "Only the person who wrote this message can change it.");
      return change(held);
    });
    return {};
  };

  return {
    sendMessage(request, context) {
      const { workspaceId, sessionId, requestId, text, attachments, annotations, ui, value, draft } = request;
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      if (!requestId) throw refusal(Code.InvalidArgument, "This message has no name of its own.");
      // Blank text is fine when an attachment or a value comes with it.
      if (!text.trim() && attachments.length === 0 && value === undefined)
        throw refusal(Code.InvalidArgument, "Write something first.");
      // A client that sends the same request again gets the same empty answer, and no second
      // message is added. The id is noted only after the content check, so a refused empty message
      // doesn't use it up.
      if (thread.requestIds.has(requestId)) return {};
      thread.requestIds.add(requestId);
      const { person } = workspaceMemberOf(cloud, context, workspaceId);
      thread.speakerId = person.id;
      // A message that names no file clears the one noted with the message before it.
      thread.openFile = request.viewing?.file ?? "";
      // It is queued only if the sender asked for that and a turn is under way; with an idle agent
      // the wish has no effect.
      const submission = create(SubmissionSchema, {
        id: randomUUID(),
        requestId,
        text,
        attachments: attachments.map((one) => one.path),
        annotations,
        ui,
        value,
        draft,
        author: person.id,
        queued: request.queue && isBusy(thread.view.session.turn),
      });
      threads.update(thread, { submissions: [...thread.view.submissions, submission] });
      agent.wake(thread);
      return {};
    },

    editSubmission: (request, context) =>
      changeOwn(context, request, (held) => [{ ...held, text: request.text }]),

    steerSubmission({ workspaceId, sessionId, submissionId }, context) {
      const thread = threadFor(cloud, context, workspaceId, sessionId);
      changeHeld(thread, submissionId, (held) => [{ ...held, queued: false }]);
      return {};
    },

    withdrawSubmission: (request, context) => changeOwn(context, request, () => []),

    abortTurn({ workspaceId, turnId }, context) {
      // The search covers just the threads that threadsOf gives for this caller. If the turn has
      // ended meanwhile, no thread matches and the call still succeeds, so a late stop is no
      // error.
      const thread = threadsOf(cloud, workspaceMemberOf(cloud, context, workspaceId)).find(
        (one) => one.view.session.turn?.id === turnId,
      );
      if (thread) agent.stop(thread);
      return {};
    },
  };
}
