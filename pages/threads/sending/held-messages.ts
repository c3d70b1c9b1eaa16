import type { Value } from "@bufbuild/protobuf/wkt";
import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useEffectEvent, useState } from "react";
import type { Entry, Submission, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage, isNotFound } from "~/pages/api/errors.ts";
import { doOnce, repeatWhileOnline } from "~/pages/api/repeat.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { loggedMessageIds } from "../logged-messages.ts";
import { SessionClientContext } from "../session-client.ts";
import { shortQuote } from "../words/short-quote.ts";
import type { KeptNotes } from "./attached-files.ts";
import { keepText, takeOutKept } from "./composer-texts.ts";
import type { SubmissionChange } from "./contexts.ts";
import { lastSeq, readOutbox } from "./outbox.ts";
import type { FilesViewed, SendingPlace, UnsentPage } from "./requests.ts";
import type { AskedChange, UnloggedMessage } from "./unlogged-messages.ts";
import { comeBack, forget, hasFailed, hasTaken, type PageMarking, sends, tellReturn } from "./use-outbox.ts";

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

/** An edit that failed, so that its text went to the composer. */
interface UnsavedEdit {
  readonly draftKey: string;
  readonly requestId: string;
  readonly text: string;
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

/** The messages that the service holds: rewrites them, sends them now, takes them back and puts them back. */
export function useHeldMessages(options: HeldMessages) {
  const { place, view, entries, takeBackPage, pageSent, withdrawn } = options;
  const client = use(SessionClientContext);
  const [changes, setChanges] = useState<ReadonlyMap<string, AskedChange>>(new Map());
  const [unsaved, setUnsaved] = useState<UnsavedEdit>();
  const [removed, setRemoved] = useState<readonly RemovedMessage[]>([]);

  const change = useMutation({
    mutationFn: async ({ place: { workspaceId, sessionId }, message, change: asked }: ChangeRequest) => {
      const submission = { workspaceId, sessionId, submissionId: message.id };
      if ("gone" in asked)
        await doOnce(`withdraw ${message.id}`, () => client.withdrawSubmission(submission), isNotFound);
      else if ("steered" in asked)
        await doOnce(`steer ${message.id}`, () => client.steerSubmission(submission), isNotFound);
      else await repeatWhileOnline(() => client.editSubmission({ ...submission, text: asked.text }));
    },
    onMutate: ({ message, change: asked }) => {
      const entry = { change: asked, from: message.submission?.text ?? "", pending: true };
      setChanges((all) => new Map(all).set(message.id, entry));
      // Once the thread shows that the message is gone, nothing else knows of them.
      const sent = readOutbox(place.draftKey).find(({ requestId }) => requestId === message.requestId);
      return { notes: sent?.notes ?? {} };
    },
    onSuccess: (_, { message, change: asked }, { notes }) => {
      setChanges((all) => {
        const entry = all.get(message.id);
        return entry ? new Map(all).set(message.id, { ...entry, pending: false }) : all;
      });
      const { submission, text, viewing, requestId } = message;
      if (!("gone" in asked) || !submission) return;
      forget(place.draftKey, requestId);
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
      if (!("text" in asked)) return;
      keepText(written.draftKey, asked.text);
      setUnsaved({ draftKey: written.draftKey, requestId: message.requestId, text: asked.text });
    },
  });
  const isEdited = (requestId: string, text: string): boolean =>
    requestId === unsaved?.requestId && text === unsaved.text;
  const isSavedAfterAll =
    unsaved !== undefined &&
    (view?.submissions.some(({ requestId, text }) => isEdited(requestId, text)) ||
      entries.some(({ body }) => body.case === "message" && isEdited(body.value.messageId, body.value.text)));
  useEffect(() => {
    if (unsaved && isSavedAfterAll) takeOutKept(unsaved.draftKey, unsaved.text);
  }, [unsaved, isSavedAfterAll]);

  const { draftKey } = place;
  useEffect(() => {
    // The page won't hear any more whether an edit was saved.
    const keepEdits = (): void => {
      for (const { change: asked, pending } of changes.values())
        if (pending && "text" in asked) keepText(draftKey, asked.text);
    };
    window.addEventListener("pagehide", keepEdits);
    return () => window.removeEventListener("pagehide", keepEdits);
  }, [changes, draftKey]);

  const isHere = useIsHere();
  const isBack = ({ requestId }: RemovedMessage): void =>
    setRemoved((all) => all.filter((one) => one.requestId !== requestId));
  const putBack = useMutation({
    mutationFn: async ({ submission, viewing, requestId }: RemovedMessage) => {
      const { text, attachments, annotations, ui, value, draft } = submission;
      await client.sendMessage({
        workspaceId: place.workspaceId,
        sessionId: place.sessionId,
        requestId,
        text,
        attachments: attachments.map((path) => ({ path })),
        annotations,
        ui,
        ...(value && { value }),
        draft,
        queue: true,
        ...(viewing && { viewing }),
      });
    },
    // The message stands in the thread while it is put back.
    onMutate: (message) => sends(place.draftKey, asSent(message), () => undefined),
    onSuccess: (_, message) => {
      hasTaken(place.draftKey, message.requestId);
      if (message.page) pageSent?.(message.page);
      isBack(message);
    },
    onError: (error, message) => {
      const { requestId } = message;
      if (!hasFailed(place.draftKey, requestId)) {
        isBack(message);
        return;
      }
      if (!isHere.current) {
        comeBack(place.draftKey, asSent(message));
        tellReturn(error);
        return;
      }
      forget(place.draftKey, requestId);
      setRemoved((all) => all.map((one) => (one.requestId === requestId ? { ...one, failed: true } : one)));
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
    for (const message of left.toReversed()) comeBack(draftKey, asSent(message));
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
  return {
    changes,
    changeError: change.error,
    clearChangeError: change.reset,
    changeSubmission: (message: UnloggedMessage, asked: SubmissionChange) =>
      change.mutate({ place, message, change: asked }),
    /** The notice about the message that was taken back last. */
    removed: newest && {
      id: newest.requestId,
      text: removedText(newest, isOwnError ? putBack.error : undefined),
      failed: newest.failed,
      busy: putBack.isPending,
      putBackSubmission: () => {
        if (!putBack.isPending) putBack.mutate(newest);
      },
      dismiss: () => setRemoved((all) => all.filter(({ failed }) => failed)),
    },
  };
}

function asSent({ submission, viewing, notes, requestId, after, page }: RemovedMessage) {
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
