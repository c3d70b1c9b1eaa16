import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useState } from "react";
import type { Entry, View } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { isNotFound } from "~/pages/api/errors.ts";
import { doOnce } from "~/pages/api/repeat.ts";
import { onDraftChange, readDraft, useDraft } from "../data/drafts.ts";
import { loggedMessageIds } from "../logged-messages.ts";
import { SessionClientContext } from "../session-client.ts";
import type { SubmissionChange } from "./contexts.ts";
import { keepUnsent, parseEdits, parseRewrites, readUnsent, unsentSuffixes } from "./kept-unsent.ts";
import type { SendingPlace } from "./message-content.ts";
import type { AskedChange, UnloggedMessage } from "./unlogged-messages.ts";
import type { KeptNotes } from "./unsent.ts";

interface ChangeRequest {
  readonly place: SendingPlace;
  readonly message: UnloggedMessage;
  readonly change: SubmissionChange;
}

interface HeldMessages {
  readonly place: SendingPlace;
  readonly view: View | undefined;
  readonly entries: readonly Entry[];
  /** A message was taken back. `notes` are those that it had taken along. */
  readonly onTakenBack: (message: UnloggedMessage, notes: KeptNotes) => void;
}

/** What the person does with the messages that the service holds: rewrites them, sends them now, or takes them back. */
export function useHeldChanges({ place, view, entries, onTakenBack }: HeldMessages) {
  const client = use(SessionClientContext);
  const [changes, setChanges] = useState<ReadonlyMap<string, AskedChange>>(new Map());
  const { draftKey } = place;

  const { error, variables, reset, mutate } = useMutation({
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
      const sent = readUnsent(draftKey).sent.find((one) => one.requestId === requestId);
      return { notes: sent?.notes ?? {} };
    },
    onSuccess: (_, { message, change: asked }, { notes }) => {
      setChanges((all) => {
        const entry = all.get(message.id);
        return entry ? new Map(all).set(message.id, { ...entry, pending: false }) : all;
      });
      if ("gone" in asked) onTakenBack(message, notes);
    },
    onError: (_, { place: written, message, change: asked }) => {
      setChanges((all) => new Map([...all].filter(([id]) => id !== message.id)));
      const { requestId } = message;
      if ("text" in asked)
        keepUnsent(written.draftKey, { type: "edited", edit: { requestId, text: asked.text } });
    },
  });

  const [keptEdits] = useDraft(draftKey + unsentSuffixes.edits);
  useEffect(() => {
    for (const { requestId, text, isOnItsWay } of parseEdits(keptEdits)) {
      const held = view?.submissions.find((one) => one.requestId === requestId);
      const shown = held?.text === text ? text : loggedText(entries, requestId);
      if (shown !== undefined)
        keepUnsent(draftKey, { type: "editSettled", edit: { requestId, text: shown } });
      // The thread opens once the calls of an earlier page have come to an end. This page hears of its own.
      else if (view && isOnItsWay && ![...changes.values()].some((own) => own.requestId === requestId))
        keepUnsent(draftKey, { type: "edited", edit: { requestId, text } });
    }
  }, [draftKey, keptEdits, view, entries, changes]);

  useEffect(() => {
    if (!view) return undefined;
    const queued = new Set(view.submissions.filter((held) => held.queued).map(({ id }) => id));
    /** The page in which they were rewritten is gone, and they were read or taken back since. */
    const displace = (): void => {
      const rewrites = parseRewrites(readDraft(draftKey + unsentSuffixes.rewrites));
      const ids = Object.keys(rewrites).filter((id) => !queued.has(id));
      if (ids.length > 0) keepUnsent(draftKey, { type: "displace", ids });
    };
    displace();
    return onDraftChange(displace);
  }, [draftKey, view]);

  useEffect(() => {
    // The page won't hear any more whether an edit was saved. The thread will show it.
    const keepEdits = (): void => {
      for (const { change: asked, pending, requestId } of changes.values())
        if (pending && "text" in asked)
          keepUnsent(draftKey, { type: "editOnItsWay", edit: { requestId, text: asked.text } });
    };
    window.addEventListener("pagehide", keepEdits);
    return () => window.removeEventListener("pagehide", keepEdits);
  }, [changes, draftKey]);

  return {
    changes,
    // When only the answer got lost, there is nothing to tell.
    error: error && isDone(variables, view, entries) ? null : error,
    reset,
    changeSubmission: (message: UnloggedMessage, asked: SubmissionChange) =>
      mutate({ place, message, change: asked }),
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
