/*
 * Keeps the threads of a scene in memory and serves them as a session service. Reads look into the
 * current list; writes replace it and wake the open streams, which then send what is new. Threads
 * are copied on change, so the scene that was passed in stays as it was. A chat's view also
 * gathers the asks of its tasks, while an answer is stored on the thread that asked.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import {
  ClosedAskSchema,
  type Entry,
  EntrySchema,
  type SessionService,
  type View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type Scene, type SceneThread, simulatedNow } from "./scene.ts";
import { Wakes } from "./wakes.ts";

/** The chats of a scene. They take messages and answers; nobody replies. */
export function simulatedConversations(scene: Scene): Partial<ServiceImpl<typeof SessionService>> {
  const wakes = new Wakes();
  let threads = scene.threads;
  // Shared by all session streams of this service. It starts as true even for an offline scene, so
  // that the first stream can deliver the content before the connection drops.
  let isConnected = true;

  // Throws NotFound for an unknown id, which callers rely on instead of checking for undefined.
  const found = (id: string): SceneThread => {
    const thread = threads.find(({ session }) => session.id === id);
    if (!thread)
      throw new ConnectError("This conversation isn’t part of the simulated state.", Code.NotFound);
    return thread;
  };
  // The list is replaced before the wake, because the streams read it again when they are woken.
  const change = (changed: (thread: SceneThread) => SceneThread): void => {
    threads = threads.map(changed);
    wakes.wake();
  };
  const sessions = () => threads.map(({ session }) => session);

  return {
    getSession: ({ sessionId }) => ({ session: found(sessionId).session }),
    getMainSession: () => ({ session: threads[0]?.session }),
    listSessions: () => ({ sessions: sessions() }),
    listEntries: ({ sessionId }) => ({ entries: [...found(sessionId).entries] }),

    // The value from the loop is just a signal; the sessions are read afresh from the current
    // list.
    async *watchWorkspace(_, { signal }) {
      const role = scene.isMember ? "member" : "admin";
      for await (const _threads of wakes.follow(() => threads, signal))
        yield { sessions: sessions(), caughtUp: true, access: `${role}/${role}` };
    },

    async *watchSession({ sessionId, afterSeq }, { signal }) {
      // Once an offline scene has lost its connection, further attempts end here.
      if (!isConnected) throw connectionLost();
      // The last seq that the client has. From 0 with entries 1 to 5, five are sent and this
      // becomes 5. If an answer then wakes the stream, the entries are empty, nextSeq stays 5, and
      // the change arrives with the view.
      let sent = afterSeq;
      // Deltas follow the first entries and view, since they refer to calls in that log. They are
      // emptied after that, or each wake would replay them; a new stream gets them again.
      let { deltas } = found(sessionId);
      for await (const all of wakes.follow(() => threads, signal)) {
        const entries = found(sessionId).entries.filter(({ seq }) => seq > sent);
        sent = entries.at(-1)?.seq ?? sent;
        yield { body: { case: "entries", value: { entries, nextSeq: sent, caughtUp: true } } };
        yield { body: { case: "view", value: viewWithTasks(all, sessionId) } };
        for (const delta of deltas) yield { body: { case: "delta", value: delta } };
        deltas = [];
        // Offline, the stream breaks after one full round, so the page has content to show along
        // with the lost connection.
        isConnected = !scene.isOffline;
        if (!isConnected) throw connectionLost();
      }
    },

    // The log holds the output of a process that ended; one that runs has written this much.
    async *watchOutput({ processId }, { signal }) {
      // A process without output yields empty text rather than an error.
      const output = scene.outputs?.[processId] ?? "";
      const size = BigInt(output.length);
      for await (const text of wakes.follow(() => output, signal)) yield { text, endOffset: size };
    },

    sendMessage({ sessionId, requestId, text, attachments }) {
      // An unknown session id changes nothing here, but the streams are woken all the same.
      change((thread) => {
        if (thread.session.id !== sessionId) return thread;
        const paths = attachments.map(({ path }) => path);
        return {
          ...thread,
          entries: [...thread.entries, messageAfter(thread.entries, requestId, text, paths)],
        };
      });
      return {};
    },
    answerQuestion({ questionId, answer, dismiss }) {
      // The request is matched by question id alone, so all threads are tried; those without the
      // question keep their view. Dismissing is stored as an empty answer.
      change((thread) => ({ ...thread, view: withAnswer(thread.view, questionId, dismiss ? "" : answer) }));
      return {};
    },
    decideApproval({ approvalId, approve }) {
      change((thread) => ({ ...thread, view: withDecision(thread.view, approvalId, approve) }));
      return {};
    },
    withdrawSubmission({ submissionId }) {
      change((thread) => {
        const submissions = thread.view.submissions.filter(({ id }) => id !== submissionId);
        return { ...thread, view: { ...thread.view, submissions } };
      });
      return {};
    },
    abortTurn: () => ({}),
    cancelCommand: () => ({}),
  };
}

function connectionLost(): ConnectError {
  return new ConnectError("The connection was lost.", Code.Unavailable);
}

/** A chat also shows what its tasks ask. */
function viewWithTasks(threads: readonly SceneThread[], sessionId: string): View {
  const own = threads.filter(({ session }) => session.id === sessionId);
  // The cast holds because watchSession calls `found` first, which throws if there is no such
  // thread.
  const [{ view }] = own as [SceneThread];
  // The chat's own asks come first, then those of its direct tasks in list order. Tasks of tasks
  // aren't gathered.
  const all = [...own, ...threads.filter(({ session }) => session.parentSessionId === sessionId)].map(
    (thread) => thread.view,
  );
  // Fields not listed here, such as the submissions, come from the chat alone.
  return {
    ...view,
    presentedUis: all.flatMap(({ presentedUis }) => presentedUis),
    questions: all.flatMap(({ questions }) => questions),
    approvals: all.flatMap(({ approvals }) => approvals),
    closedQuestions: all.flatMap(({ closedQuestions }) => closedQuestions),
    closedApprovals: all.flatMap(({ closedApprovals }) => closedApprovals),
  };
}

function messageAfter(
  entries: readonly Entry[],
  messageId: string,
  text: string,
  attachments: string[],
): Entry {
  // One above the last entry, or 1 in an empty log. This needs the entries in rising order; a seq
  // that isn't higher would be filtered out by watchSession.
  const seq = (entries.at(-1)?.seq ?? 0n) + 1n;
  const value = { messageId, role: "user", text, attachments };
  return create(EntrySchema, {
    seq,
    turnId: messageId,
    createdAt: simulatedNow,
    body: { case: "message", value },
  });
}

function withAnswer(view: View, id: string, answer: string): View {
  const question = view.questions.find((one) => one.id === id);
  if (!question) return view;
  const { sessionId, text } = question;
  // An empty answer counts as skipped, whether it was dismissed or sent empty.
  const state = answer ? "answered" : "skipped";
  const closed = create(ClosedAskSchema, { id, sessionId, text, answer, state, createdAt: simulatedNow });
  return {
    ...view,
    questions: view.questions.filter((one) => one !== question),
    closedQuestions: [...view.closedQuestions, closed],
  };
}

/**
 * Works like withAnswer, but keeps the card in place of the text. A second decision on the same id
 * finds nothing open and returns the view unchanged.
 */
function withDecision(view: View, id: string, approve: boolean): View {
  const approval = view.approvals.find((one) => one.id === id);
  if (!approval) return view;
  const { sessionId, card } = approval;
  const state = approve ? "approved" : "denied";
  const closed = create(ClosedAskSchema, { id, sessionId, card, state, createdAt: simulatedNow });
  return {
    ...view,
    approvals: view.approvals.filter((one) => one !== approval),
    closedApprovals: [...view.closedApprovals, closed],
  };
}
