import type { Value } from "@bufbuild/protobuf/wkt";
import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useEffectEvent, useState } from "react";
import type { Entry, Submission, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage, isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { useDraft } from "../data/drafts.ts";
import { lastSeq, loggedMessageIds } from "../logged-messages.ts";
import { SessionClientContext } from "../session-client.ts";
import { shortQuote } from "../words/short-quote.ts";
import type { SubmissionChange } from "./contexts.ts";
import { keepUnsent, parseEdits, readUnsent, tellReturn, unsentSuffixes } from "./kept-unsent.ts";
import type { FilesViewed, SendingPlace, UnsentPage } from "./message-content.ts";
import { postMessage } from "./post-message.ts";
import type { AskedChange, UnloggedMessage } from "./unlogged-messages.ts";
import type { KeptNotes, Outgoing } from "./unsent.ts";
import { type PageMarking, sendOut, settle } from "./use-sent-messages.ts";

/**
 * What a message took along from an agent page is unsent again, as the message was taken back. Gives what the message
 * takes along when it is put back.
 */
export type TakeBackPage = (ui: string, value: Value) => UnsentPage | undefined;

/** A message that the person took back, and may put back. */
interface RemovedMessage {
  readonly submission: Submission;
  readonly viewing: FilesViewed;
  /** It goes back as a new message. */
  readonly requestId: string;
  readonly after: number | undefined;
  readonly notes: KeptNotes;
  readonly page: UnsentPage | undefined;
  /** It could not be put back. */
  readonly failed: boolean;
}

interface ChangeRequest {
  readonly place: SendingPlace;
  readonly message: UnloggedMessage;
  readonly change: SubmissionChange;
}

interface HeldMessages extends PageMarking {
  readonly place: SendingPlace;
  readonly view: View | undefined;
  readonly entries: readonly Entry[];
  readonly takeBackPage: TakeBackPage | undefined;
  readonly withdrawn: () => void;
}

/** Tells of the message that was taken back last. */
export interface TakenBackNotice {
  readonly id: string;
  readonly text: string;
  /** It could not be put back. */
  readonly failed: boolean;
  readonly busy: boolean;
  readonly putBackSubmission: () => void;
  readonly dismiss: () => void;
}

/** The messages that the service holds: rewrites them, sends them now, takes them back and puts them back. */
export function useHeldMessages(options: HeldMessages) {
  const { place, view, entries, takeBackPage, pageSent, withdrawn } = options;
  const client = use(SessionClientContext);
  const [changes, setChanges] = useState<ReadonlyMap<string, AskedChange>>(new Map());
  const [removed, setRemoved] = useState<readonly RemovedMessage[]>([]);

  const change = useMutation({
    mutationFn: async ({ place: { workspaceId, sessionId }, message, change: asked }: ChangeRequest) => {
      const submission = { workspaceId, sessionId, submissionId: message.id };
      if ("gone" in asked)
        await doOnce(`withdraw ${message.id}`, () => client.withdrawSubmission(submission), isNotFound);
      else if ("steered" in asked)
        await doOnce(`steer ${message.id}`, () => client.steerSubmission(submission), isNotFound);
      else await client.editSubmission({ ...submission, text: asked.text });
    },
    onMutate: ({ message, change: asked }) => {
      const { submission, requestId } = message;
      const entry = { change: asked, requestId, from: submission?.text ?? "", pending: true };
      setChanges((all) => new Map(all).set(message.id, entry));
      // Once the thread shows that the message is gone, nothing else knows of them.
      const sent = readUnsent(place.draftKey).sent.find((one) => one.requestId === requestId);
      return { notes: sent?.notes ?? {} };
    },
    onSuccess: (_, { message, change: asked }, { notes }) => {
      setChanges((all) => {
        const entry = all.get(message.id);
        return entry ? new Map(all).set(message.id, { ...entry, pending: false }) : all;
      });
      const { submission, text, viewing, requestId } = message;
      if (!("gone" in asked) || !submission) return;
      keepUnsent(place.draftKey, { type: "withdrawn", requestId });
      const { ui, value } = submission;
      const page = value && takeBackPage?.(ui, value);
      const record = {
        submission: { ...submission, text },
        viewing,
        notes,
        page,
        after: lastSeq(entries),
      };
      setRemoved((all) => [...all, { ...record, requestId: crypto.randomUUID(), failed: false }]);
      withdrawn();
    },
    onError: (_, { place: written, message, change: asked }) => {
      setChanges((all) => new Map([...all].filter(([id]) => id !== message.id)));
      const { requestId } = message;
      if ("text" in asked)
        keepUnsent(written.draftKey, { type: "edited", edit: { requestId, text: asked.text } });
    },
  });
  const { draftKey } = place;
  const [keptEdits] = useDraft(draftKey + unsentSuffixes.edits);
  useEffect(() => {
    for (const { requestId, text, isOnItsWay } of parseEdits(keptEdits)) {
      const held = view?.submissions.find((one) => one.requestId === requestId);
      const shown = held?.text === text ? text : loggedText(entries, requestId);
      if (shown !== undefined) keepUnsent(draftKey, { type: "read", edit: { requestId, text: shown } });
      // The thread opens once the calls of an earlier page have come to an end. This page hears of its own.
      else if (view && isOnItsWay && ![...changes.values()].some((own) => own.requestId === requestId))
        keepUnsent(draftKey, { type: "edited", edit: { requestId, text } });
    }
  }, [draftKey, keptEdits, view, entries, changes]);
  // When only the answer got lost, there is nothing to tell.
  const isDoneAfterAll = change.isError && isDone(change.variables, view, entries);
  const { reset } = change;
  useEffect(() => {
    if (isDoneAfterAll) reset();
  }, [isDoneAfterAll, reset]);

  useEffect(() => {
    // The page won't hear any more whether an edit was saved. The thread will show it.
    const keepEdits = (): void => {
      for (const { change: asked, pending, requestId } of changes.values())
        if (pending && "text" in asked)
          keepUnsent(draftKey, { type: "left", edit: { requestId, text: asked.text } });
    };
    window.addEventListener("pagehide", keepEdits);
    return () => window.removeEventListener("pagehide", keepEdits);
  }, [changes, draftKey]);

  const isHere = useIsHere();
  const drop = ({ requestId }: RemovedMessage): void =>
    setRemoved((all) => all.filter((one) => one.requestId !== requestId));
  const putBack = useMutation({
    mutationFn: (message: RemovedMessage) => {
      const { ui, value, draft } = message.submission;
      return postMessage(
        client,
        { place, message: asOutgoing(message) },
        { ui, ...(value && { value }), draft },
      );
    },
    // The message stands in the thread while it is put back.
    onMutate: (message) => sendOut(place.draftKey, asOutgoing(message), false, () => undefined),
    onSuccess: (_, message) => {
      settle(place.draftKey, { type: "taken", requestId: message.requestId }, pageSent);
      drop(message);
    },
    onError: (error, message) => {
      const { requestId } = message;
      const { sent } = readUnsent(place.draftKey);
      // When only the answer got lost, the thread may have shown it by now.
      const isOut = sent.some((one) => one.requestId === requestId && one.state === "sending");
      if (isOut && isHere.current) {
        keepUnsent(place.draftKey, { type: "withdrawn", requestId });
        setRemoved((all) => all.map((one) => (one.requestId === requestId ? { ...one, failed: true } : one)));
        return;
      }
      keepUnsent(place.draftKey, { type: "failed", requestId });
      tellReturn(place.draftKey, requestId, error);
      drop(message);
    },
  });

  // A longer log goes on with the same set, so it is looked up anew.
  const isLogged = (requestId: string): boolean => loggedMessageIds(entries).has(requestId);
  const isHeld = (requestId: string): boolean =>
    view?.submissions.some((held) => held.requestId === requestId) ?? false;
  // When only the answer got lost, the thread shows the message.
  const missing = removed.filter(
    ({ failed, requestId }) => !failed || !(isHeld(requestId) || isLogged(requestId)),
  );
  if (missing.length < removed.length) setRemoved(missing);

  // What the person has asked back must not go with the notice that offers it again.
  const leave = useEffectEvent(() => {
    const onItsWay = putBack.isPending ? putBack.variables.requestId : "";
    const left = removed.filter(({ failed, requestId }) => failed && requestId !== onItsWay);
    // Each goes before what is there.
    for (const message of left.toReversed())
      keepUnsent(draftKey, { type: "returned", message: asOutgoing(message) });
    setRemoved((all) => all.filter((one) => !left.includes(one)));
  });
  useEffect(() => {
    const onLeave = (): void => leave();
    window.addEventListener("pagehide", onLeave);
    return () => {
      window.removeEventListener("pagehide", onLeave);
      leave();
    };
  }, []);

  // One that is in the log after all was read before it could be taken back, so there is nothing to undo.
  const newest = removed.findLast(({ submission }) => !isLogged(submission.requestId));
  const isOwnError = putBack.variables?.requestId === newest?.requestId;
  const notice: TakenBackNotice | undefined = newest && {
    id: newest.requestId,
    text: removedText(newest, isOwnError ? putBack.error : undefined),
    failed: newest.failed,
    busy: putBack.isPending,
    putBackSubmission: () => {
      if (!putBack.isPending) putBack.mutate(newest);
    },
    dismiss: () => setRemoved((all) => all.filter(({ failed }) => failed)),
  };
  return {
    changes,
    change,
    changeSubmission: (message: UnloggedMessage, asked: SubmissionChange) =>
      change.mutate({ place, message, change: asked }),
    removed: notice,
  };
}

/** Whether the thread shows that a change went through, though its call failed. */
function isDone(
  { message: { id, requestId }, change }: ChangeRequest,
  view: View | undefined,
  entries: readonly Entry[],
): boolean {
  const held = view?.submissions.find((one) => one.id === id);
  const isLogged = loggedMessageIds(entries).has(requestId);
  if ("gone" in change) return view !== undefined && !held && !isLogged;
  if ("steered" in change) return held ? !held.queued : isLogged;
  return (held?.text ?? loggedText(entries, requestId)) === change.text;
}

function loggedText(entries: readonly Entry[], messageId: string): string | undefined {
  if (!loggedMessageIds(entries).has(messageId)) return undefined;
  const isIt = ({ body }: Entry): boolean => body.case === "message" && body.value.messageId === messageId;
  const body = entries.findLast(isIt)?.body;
  return body?.case === "message" ? body.value.text : undefined;
}

function asOutgoing({ submission, viewing, notes, requestId, after, page }: RemovedMessage): Outgoing {
  const { text, attachments, annotations } = submission;
  return {
    requestId,
    text,
    typed: text,
    quotes: [],
    attachments,
    annotations,
    notes,
    queue: true,
    viewing,
    after,
    page,
    taskId: "",
  };
}

function removedText({ submission: { text }, failed }: RemovedMessage, error: unknown): string {
  if (!failed) return "Removed from the queue";
  return `Couldn’t put back “${shortQuote(text)}”${error ? `: ${errorMessage(error)}` : ""}`;
}
