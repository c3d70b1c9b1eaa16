import type { Value } from "@bufbuild/protobuf/wkt";
import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useEffectEvent, useState } from "react";
import type { Submission } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { lastSeq, loggedMessageIds } from "../logged-messages.ts";
import { SessionClientContext } from "../session-client.ts";
import { shortQuote } from "../words/short-quote.ts";
import { keepUnsent, readUnsent, tellReturn } from "./kept-unsent.ts";
import type { FilesViewed, SendingPlace, UnsentPage } from "./message-content.ts";
import { postMessage } from "./post-message.ts";
import type { UnloggedMessage } from "./unlogged-messages.ts";
import type { KeptNotes, Outgoing } from "./unsent.ts";
import { type PageMarking, sendOut, settle, type ShownThread } from "./use-sent-messages.ts";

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

interface TakenBackFrom extends PageMarking {
  readonly place: SendingPlace;
  readonly thread: Pick<ShownThread, "view" | "entries">;
  readonly takeBackPage: TakeBackPage | undefined;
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

/** The messages that the person took back from the service, and may put back. */
export function useTakenBack({ place, thread, takeBackPage, pageSent }: TakenBackFrom) {
  const { view, entries } = thread;
  const client = use(SessionClientContext);
  const isHere = useIsHere();
  const { draftKey } = place;
  const [removed, setRemoved] = useState<readonly RemovedMessage[]>([]);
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
    onMutate: (message) => sendOut(draftKey, asOutgoing(message), false, () => undefined),
    onSuccess: (_, message) => {
      settle(draftKey, { type: "taken", requestId: message.requestId }, pageSent);
      drop(message);
    },
    onError: (error, message) => {
      const { requestId } = message;
      const { sent } = readUnsent(draftKey);
      // When only the answer got lost, the thread may have shown it by now.
      const isOut = sent.some((one) => one.requestId === requestId && one.state === "sending");
      if (isOut && isHere.current) {
        keepUnsent(draftKey, { type: "putAside", requestId });
        setRemoved((all) => all.map((one) => (one.requestId === requestId ? { ...one, failed: true } : one)));
        return;
      }
      keepUnsent(draftKey, { type: "failed", requestId });
      tellReturn(draftKey, requestId, error);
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
      keepUnsent(draftKey, { type: "giveBack", message: asOutgoing(message) });
    setRemoved((all) => all.filter((one) => !left.includes(one)));
  });
  useEffect(() => () => leave(), []);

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
    notice,
    takeBack({ submission, text, viewing, requestId }: UnloggedMessage, notes: KeptNotes): void {
      if (!submission) return;
      keepUnsent(draftKey, { type: "withdrawn", requestId });
      const { ui, value } = submission;
      const message: RemovedMessage = {
        submission: { ...submission, text },
        viewing,
        requestId: crypto.randomUUID(),
        after: lastSeq(entries),
        notes,
        page: value && takeBackPage?.(ui, value),
        failed: false,
      };
      setRemoved((all) => [...all, message]);
    },
  };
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
