/*
 * Plays whole conversations against a running cloud and checks what its people see: the log of
 * entries, the live pieces of text, and the view with its questions, approvals and submissions.
 * Most tests open a chat, send a phrase that brings about a certain behaviour, wait for a state of
 * the view, act on it, and then compare the log. The tests share one cloud and one workspace, and
 * some restart the service or move its clock. Waiting on the view before acting matters, since
 * questions, approvals and submissions arrive over a stream.
 */
import { expect, test, vi } from "vitest";
import {
  NotificationService,
  NotificationState,
  PresenceState,
} from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { type Chat, openChat } from "../testing/chat.ts";
import { clientOf, failureOf, nextOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

const cloud = testCloud();
const workspaceId = sampleWorkspaces[0].id;

/**
 * Replies in log order, so the first belongs to the first message that was answered. Tool results
 * and the person's own messages are left out.
 */
const repliesOf = (chat: Chat) =>
  chat.entries.flatMap(({ body }) =>
    body.case === "message" && body.value.role === "agent" ? [body.value] : [],
  );
/**
 * Live pieces of one message, over all its attempts unless one is named.
 */
const writtenOf = (chat: Chat, messageId = "", attempt?: string) =>
  chat.deltas.filter((one) => one.messageId === messageId && (!attempt || one.attempt === attempt));

test("a message is answered, piece by piece, and logged as it was written", async () => {
  const chat = await openChat(cloud.origin);
  const requestId = await chat.send("Show me some code");
  await chat.answered();

  expect(chat.entries.map((entry) => Number(entry.seq))).toEqual([1, 2, 3]);
  // The request id that the client chose becomes the id of the message, which is what lets a
  // repeated send be recognised.
  expect(chat.entries[0]?.body.value).toMatchObject({ messageId: requestId, role: "user" });
  const [reply] = repliesOf(chat);
  const pieces = writtenOf(chat, reply?.messageId);
  // The live pieces, put together, have to give exactly the text that was logged.
  expect(pieces.map((piece) => piece.text).join("")).toBe(reply?.text);
  // Pieces are numbered from 1 without gaps, apart from the seqs of the log.
  expect(pieces.map((piece) => Number(piece.seq))).toEqual(pieces.map((_, index) => index + 1));
  chat.leave();
});

test("a connection that breaks in mid-reply goes on where it was", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Lose the connection");
  await chat.answered();

  // One connection from opening and one after the break. The unbroken seqs below show that nothing
  // was lost or logged twice in between.
  expect(chat.connections()).toBe(2);
  expect(chat.entries.map((entry) => Number(entry.seq))).toEqual([1, 2, 3]);
  chat.leave();
});

test("a second attempt counts anew, and a lost piece leaves a gap in the live text only", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Begin again");
  await chat.answered();
  await chat.send("Lose a piece");
  await chat.answered();

  const [again, gap] = repliesOf(chat);
  // A Set keeps the order of insertion, so attempts[1] is the later attempt.
  const attempts = [...new Set(writtenOf(chat, again?.messageId).map((piece) => piece.attempt))];
  expect(attempts).toHaveLength(2);
  const last = writtenOf(chat, again?.messageId, attempts[1]);
  // Numbering starts again with the attempt, and the logged text comes from the last attempt
  // alone. Pieces of the first must not be joined to it.
  expect(last[0]?.seq).toBe(1n);
  expect(last.map((piece) => piece.text).join("")).toBe(again?.text);

  const seqs = writtenOf(chat, gap?.messageId).map((piece) => Number(piece.seq));
  // Counts the places where a number doesn't follow the one before: 1, 2, 4, 5 has one, at 4. The
  // first piece has none before it and is skipped.
  expect(seqs.filter((seq, index) => index > 0 && seq !== seqs[index - 1]! + 1)).toHaveLength(1);
  chat.leave();
});

test("the same request makes one message, also when it comes again much later", async () => {
  const chat = await openChat(cloud.origin);
  const requestId = await chat.send("Thanks");
  // Two repeats go out together, without waiting for the answer, so they may arrive while the
  // first is still being worked on.
  await Promise.all([chat.send("Thanks", { requestId }), chat.send("Thanks", { requestId })]);
  await chat.answered();
  chat.leave();
  // The repeat after a restart and a minute on the clock shows that the request id is remembered
  // beyond the running process and the live chat.
  await cloud.restart();
  cloud.pass(60_000);
  const sessions = clientOf(SessionService, cloud.origin, await signIn(cloud.origin));
  const sessionId = chat.session.id;
  await sessions.sendMessage({ workspaceId, sessionId, requestId, text: "Thanks" });
  const { entries } = await sessions.listEntries({ workspaceId, sessionId });
  // Four sends with one id leave one message from the person and one reply. Entries of other kinds
  // are not counted.
  expect(entries.filter((one) => one.body.case === "message")).toHaveLength(2);
});

test("queued messages wait for the turn, can be changed meanwhile, and are read in order", async () => {
  const chat = await openChat(cloud.origin);
  const { sessions, view } = chat;
  const sessionId = chat.session.id;
  // The open question keeps the turn from ending, so what is sent next has to wait in the queue.
  await chat.send("Ask me something");
  await chat.until(() => view().questions.length === 1);
  // Each send is awaited before the next, which fixes the order that is checked below.
  for (const text of ["first", "second", "third"]) await chat.send(text, { queue: true });
  await chat.until(() => view().submissions.length === 3);
  expect(view().submissions.map((one) => [one.text, one.queued])).toEqual([
    ["first", true],
    ["second", true],
    ["third", true],
  ]);

  const [first, second] = view().submissions.map((one) => one.id);
  await sessions.withdrawSubmission({ workspaceId, sessionId, submissionId: first });
  await sessions.editSubmission({ workspaceId, sessionId, submissionId: second, text: "thanks, second" });
  const [question] = view().questions;
  // Answering lets the first turn end, and only then are the queued messages read.
  await sessions.answerQuestion({ workspaceId, questionId: question!.id, answer: "Both" });
  await chat.answered();

  const said = chat.entries.flatMap(({ body, turnId }) =>
    body.case === "message" && body.value.role === "user" ? [{ text: body.value.text, turnId }] : [],
  );
  expect(said.map((one) => one.text)).toEqual(["Ask me something", "thanks, second", "third"]);
  // Three messages with three turn ids: each queued message gets a turn of its own.
  expect(new Set(said.map((one) => one.turnId)).size).toBe(3);
  // The second message has been read by now, so it is no longer a submission that could be edited.
  const late = sessions.editSubmission({ workspaceId, sessionId, submissionId: second, text: "too late" });
  expect((await failureOf(late)).message).toContain("[not_found]");
  chat.leave();
});

test("a message sent now is read in the running turn and takes the question back", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Ask me something");
  await chat.until(() => chat.view().questions.length === 1);
  // Queued first, so that there is a submission to steer into the running turn.
  await chat.send("Thanks, never mind", { queue: true });
  await chat.until(() => chat.view().submissions.length === 1);
  const [held] = chat.view().submissions;
  await chat.sessions.steerSubmission({
    workspaceId,
    sessionId: chat.session.id,
    submissionId: held!.id,
  });
  await chat.answered();

  // A single turn id over the whole log: the steered message joined the turn that was waiting,
  // where a queued one would have begun another.
  expect(new Set(chat.entries.map((entry) => entry.turnId)).size).toBe(1);
  expect(chat.view().closedQuestions[0]?.state).toBe("withdrawn");
  expect(chat.texts().at(-1)).toMatch(/^agent: You’re welcome/);
  chat.leave();
});

test("a question is answered once, tells the person, and settles its notification", async () => {
  // Chat and inbox use the same token, so the question and its notification belong to one person.
  const token = await signIn(cloud.origin);
  const chat = await openChat(cloud.origin, { token });
  const inbox = clientOf(NotificationService, cloud.origin, token);
  await chat.send("Ask me to pick several");
  await chat.until(() => chat.view().session?.needsAttention === true);
  const [question] = chat.view().questions;
  const { notifications } = await inbox.listNotifications({ needsYou: true });
  // The list holds exactly one notification, and its subjectId ties it to the question.
  expect(notifications).toMatchObject([{ kind: "question", subjectId: question!.id }]);

  const answer = { workspaceId, questionId: question!.id, answer: "Calm\nWarm" };
  await chat.sessions.answerQuestion(answer);
  // Even an identical second answer is refused, so a client can't take a repeat for success.
  const again = await failureOf(chat.sessions.answerQuestion(answer));
  expect(again.metadata.get("x-zumo-error-code")).toBe("not_pending");
  await chat.answered();

  const results = chat.entries.flatMap(({ body }) => (body.case === "toolResult" ? [body.value.text] : []));
  // One result, with the choices on separate lines of a single string. Serialising the expected
  // value gives the same escaped line break.
  expect(results).toEqual([JSON.stringify({ answer: "Calm\nWarm" })]);
  expect(chat.view().closedQuestions).toMatchObject([{ state: "answered", answer: "Calm\nWarm" }]);
  // Nothing else is done to the notification, so the answer alone took it off the list.
  expect((await inbox.listNotifications({ needsYou: true })).notifications).toEqual([]);
  chat.leave();
});

test("an answer counts as read when its person has the chat before them, and not once the app has gone", async () => {
  const token = await signIn(cloud.origin);
  const chat = await openChat(cloud.origin, { token });
  const inbox = clientOf(NotificationService, cloud.origin, token);
  // Sends a new message each time, so a poll looks at a fresh reply on each try and doesn't wait
  // for an old one to change.
  const stateOfAnswer = async (): Promise<NotificationState | undefined> => {
    await chat.send("Thanks");
    await chat.answered();
    const { notifications } = await inbox.listNotifications({});
    return notifications.find(({ kind }) => kind === "agent_reply")?.state;
  };
  const deviceId = "this-device";
  await inbox.registerDevice({ deviceId });
  const app = new AbortController();
  // Waits for the first message of the stream, so the device is known to be connected before it
  // reports its presence.
  await nextOf(inbox.watchInbox({ deviceId }, { signal: app.signal })[Symbol.asyncIterator]());
  const sessionId = chat.session.id;
  await inbox.reportPresence({ deviceId, state: PresenceState.ACTIVE, sessionId, focused: true });
  expect(await stateOfAnswer()).toBe(NotificationState.READ);

  app.abort();
  // The service may notice the closed stream a little later, and replies until then can still
  // count as read. Hence the poll.
  await expect.poll(stateOfAnswer).toBe(NotificationState.UNREAD);
  chat.leave();
});

// Both outcomes run through the same steps. An approved call ends with the command's output, a
// denied one with an error in its place, so the error flag is the opposite of approve.
test.each([
  { approve: true, state: "approved", text: "moved 12 files\n" },
  { approve: false, state: "denied", text: '{"error":"denied","message":"The person denied this."}' },
])("a request that is $state ends once, and its call with it", async ({ approve, state, text }) => {
  const chat = await openChat(cloud.origin);
  await chat.send("Ask permission for a command");
  await chat.until(() => chat.view().approvals.length === 1);
  const decision = { workspaceId, approvalId: chat.view().approvals[0]!.id, approve };
  await chat.sessions.decideApproval(decision);
  // The second decision is the opposite of the first. It is refused, and the state checked below
  // is still the first one.
  const again = await failureOf(chat.sessions.decideApproval({ ...decision, approve: !approve }));
  expect(again.metadata.get("x-zumo-error-code")).toBe("not_pending");
  await chat.answered();

  expect(chat.view().closedApprovals).toMatchObject([{ state }]);
  const results = chat.entries.flatMap(({ body }) => (body.case === "toolResult" ? [body.value] : []));
  expect(results).toMatchObject([{ text, error: !approve }]);
  chat.leave();
});

test("a request that nobody answers in time can't be given any more", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Ask permission to connect");
  await chat.until(() => chat.view().approvals.length === 1);
  // Moves the cloud's clock on by 16 × 60 × 1000 = 960,000 ms while the request is open, so the
  // test needn't wait.
  cloud.pass(16 * 60 * 1000);
  // There is no await since the clock moved, so the view still lists the request as it last
  // arrived.
  const approvalId = chat.view().approvals[0]!.id;
  const late = await failureOf(chat.sessions.decideApproval({ workspaceId, approvalId, approve: true }));
  expect(late.metadata.get("x-zumo-error-code")).toBe("not_pending");
  // The turn comes to its end although nobody decided; it doesn't stay waiting for the expired
  // request.
  await chat.answered();
  expect(chat.view().closedApprovals).toMatchObject([{ state: "expired" }]);
  chat.leave();
});

test("a task shows in the workspace as it starts, needs the person and ends with real files", async () => {
  const token = await signIn(cloud.origin);
  const chat = await openChat(cloud.origin, { token });
  const leaving = new AbortController();
  const seen: string[] = [];
  const stream = chat.sessions.watchWorkspace({ workspaceId, recent: 50 }, { signal: leaving.signal });
  // Collects in the background while the chat goes on. Only sessions with a parent are tasks, so
  // the chat itself is passed over. Needing the person outranks the state of the turn, and a task
  // without a turn is noted as "new". Aborting makes the stream throw, which the catch takes up so
  // that the later await can finish.
  const watching = (async () => {
    for await (const { sessions } of stream)
      for (const { parentSessionId, needsAttention, turn } of sessions)
        if (parentSessionId) seen.push(needsAttention ? "needs you" : (turn?.state ?? "new"));
  })().catch(() => undefined);

  await chat.send("Make three posters");
  await chat.until(() => chat.view().approvals.length === 1);
  const [approval] = chat.view().approvals;
  // The request shows in the chat's view but belongs to the session of the task. That id is used
  // below to open the task.
  expect(approval?.sessionId).not.toBe(chat.session.id);
  await chat.sessions.decideApproval({ workspaceId, approvalId: approval!.id, approve: true });
  await chat.answered();
  // The workspace has a stream of its own that may lag behind the chat, so the end is waited for
  // before the stream is aborted.
  await vi.waitFor(() => expect(seen.at(-1)).toBe("terminal"));
  leaving.abort();
  await watching;

  expect(seen).toContain("needs you");
  const task = await openChat(cloud.origin, { token, sessionId: approval!.sessionId });
  expect(task.view().presented.map((file) => file.path)).toEqual([
    "/Kiln & Co/Posters/Morning light.png",
    "/Kiln & Co/Posters/Three glazes.png",
    "/Kiln & Co/Posters/Out of the kiln.png",
  ]);
  expect(chat.texts().at(-1)).toMatch(/^agent: Your posters are ready/);
  for (const one of [chat, task]) one.leave();
});

test("a restarted service waits on for the answer and goes on without repeating itself", async () => {
  const before = await openChat(cloud.origin);
  await before.send("Ask me something");
  await before.until(() => before.view().questions.length === 1);
  const [question] = before.view().questions;
  // The old chat is closed before the restart, so what is seen afterwards comes from a new
  // connection.
  before.leave();
  await cloud.restart();
  cloud.pass(60_000);

  const chat = await openChat(cloud.origin);
  // The same id shows that the question itself outlived the restart and wasn't asked again.
  expect(chat.view().questions).toMatchObject([{ id: question!.id }]);
  await chat.sessions.answerQuestion({ workspaceId, questionId: question!.id, answer: "Both" });
  await chat.answered();
  // The whole list is compared, so an opening line said twice would fail here.
  expect(chat.texts()).toEqual([
    "user: Ask me something",
    "agent: Gladly. One thing first.",
    expect.stringContaining("agent: Both, then."),
  ]);
  chat.leave();
});

test("a thread is read from its end, and earlier entries in pages both ways", async () => {
  const chat = await openChat(cloud.origin);
  await chat.send("Take every step");
  await chat.answered();
  const { sessions } = chat;
  const sessionId = chat.session.id;
  // The log as the live chat received it serves as the measure for both ways of paging.
  const all = chat.entries.map((entry) => entry.seq);
  const seqsOf = (entries: readonly { readonly seq: bigint }[]) => entries.map((entry) => entry.seq);

  const stream = sessions.watchSession({ workspaceId, sessionId, tail: 5 })[Symbol.asyncIterator]();
  const { body } = await nextOf(stream);
  expect(body).toMatchObject({ case: "entries", value: { hasEarlier: true, caughtUp: true } });
  // The check above doesn't narrow the type, so the case is asked for again.
  const tail = body.case === "entries" ? seqsOf(body.value.entries) : [];
  expect(tail).toEqual(all.slice(-5));
  expect((await nextOf(stream)).body.case).toBe("view");
  // Ends the stream without waiting for it. An async iterator needn't have a return method, hence
  // the optional call.
  void stream.return?.();

  // The entry named by beforeSeq isn't included. With entries 1 to 30 the tail is 26 to 30 and
  // this page holds 16 to 25. More than 15 entries are needed for hasMore to be true.
  const earlier = await sessions.listEntries({ workspaceId, sessionId, beforeSeq: tail[0], pageSize: 10 });
  expect(seqsOf(earlier.entries)).toEqual(all.slice(-15, -5));
  expect(earlier.hasMore).toBe(true);

  const forward: bigint[] = [];
  // Starts from 0, ahead of the first entry, and passes each page's nextSeq on as the next
  // afterSeq. Comparing with the full list shows that pages neither overlap nor leave anything
  // out.
  for (let afterSeq = 0n, hasMore = true; hasMore;) {
    const page = await sessions.listEntries({ workspaceId, sessionId, afterSeq, pageSize: 10 });
    forward.push(...seqsOf(page.entries));
    ({ nextSeq: afterSeq, hasMore } = page);
  }
  expect(forward).toEqual(all);
  chat.leave();
});

test("others can neither read a chat nor write to it", async () => {
  const chat = await openChat(cloud.origin);
  const other = clientOf(SessionService, cloud.origin, await signIn(cloud.origin, "priya@tidewater.example"));
  // The ids are the real ones of an existing chat, so only the person differs from a call that
  // would work.
  const place = { workspaceId, sessionId: chat.session.id };
  const calls = [
    other.getSession(place),
    other.listEntries(place),
    other.sendMessage({ ...place, requestId: "1", text: "Hi" }),
  ];
  // The code is not_found and not a denial of permission, so the answer doesn't give away that the
  // chat exists.
  for (const call of calls) expect((await failureOf(call)).message).toContain("[not_found]");
  chat.leave();
});

test("a sound that the agent made has peaks that fade with it; words are made of recordings", async () => {
  const token = await signIn(cloud.origin);
  const chat = await openChat(cloud.origin, { token });
  const { sessions } = chat;
  await chat.send("Write a jingle");
  await chat.answered();
  const { sessions: all } = await sessions.listSessions({ workspaceId });
  // The sound is presented in the task that made it, not in the chat, so a session that isn't the
  // main one is opened.
  const task = await openChat(cloud.origin, { token, sessionId: all.find((one) => !one.main)!.id });
  const [sound] = task.view().presented;
  const { repositoryId, revisionId } = sound!;
  // A presented path begins with a slash and the request takes it without: "/a/b.wav" becomes
  // "a/b.wav".
  const file = { workspaceId, repositoryId, revisionId, path: sound!.path.slice(1) };
  const { peaks, perSecond } = await sessions.getSoundPeaks(file);
  // The number of peaks divided by peaks per second is the length in seconds: 240 at 20 make 12. A
  // precision of 0 allows a difference of less than half a second.
  expect(peaks.length / perSecond).toBeCloseTo(sound!.durationSeconds, 0);
  // Without a loud peak somewhere, a silent file would pass the check for a quiet end.
  expect(Math.max(...peaks)).toBeGreaterThan(0.1);
  expect(peaks.at(-1)).toBeLessThan(0.02);

  const dictation = { workspaceId, format: "webm", audio: new Uint8Array(20_000) };
  expect((await sessions.transcribeDictation(dictation)).text).not.toBe("");
  // Nine bytes are too little for any words. The call still succeeds and gives empty text, not an
  // error.
  expect((await sessions.transcribeDictation({ ...dictation, audio: new Uint8Array(9) })).text).toBe("");
  for (const one of [chat, task]) one.leave();
});
