import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useState } from "react";
import { SessionClientContext } from "~/pages/conversation/live/session-client.ts";
import type { MotionNote } from "../../data/notes-document.ts";
import { type AskedPiece, askToApply } from "../../data/requests.ts";
import type { MotionNotes } from "../../data/use-motion-notes.ts";
import { tellPieceFailure } from "../motion-toast.ts";
import type { ShownNote } from "../shown-notes.ts";

interface ApplyOptions {
  readonly piece: AskedPiece;
  readonly notes: MotionNotes;
  readonly applying: readonly ShownNote[];
  /** Resolves once every level that the person chose is among the notes. */
  readonly levelsKept: () => Promise<unknown>;
}

const unansweredMs = 120_000;
const lookAgainMs = 15_000;

/** Sends notes to the agent, all that are new in one batch. */
export function useApplyNotes({ piece, notes, applying, levelsKept }: ApplyOptions) {
  const client = use(SessionClientContext);
  const onError = (error: unknown): void => tellPieceFailure(error, "Couldn’t send the notes");
  const apply = useMutation({
    onError,
    mutationFn: async () => {
      await levelsKept();
      const sent = new Date().toISOString();
      const written = await notes.change((document) => {
        const batch = 1 + Math.max(0, ...document.notes.map((one) => one.batch ?? 0));
        return patchNotes(document, (one) =>
          one.status === "pending" ? { ...one, status: "queued", batch, sent } : one,
        );
      });
      const queued = written.notes.filter((one) => one.status === "queued" && one.sent === sent);
      const batch = queued[0]?.batch ?? 0;
      if (queued.length === 0) return;
      try {
        await askToApply(client, piece, batch, queued);
      } catch (error) {
        const isUnsent = (one: MotionNote) => one.status === "queued" && one.batch === batch;
        await notes
          .change((document) => patchNotes(document, (one) => (isUnsent(one) ? asPending(one) : one)))
          .catch(console.error);
        throw error;
      }
    },
  });
  const sendAgain = useMutation({
    onError,
    mutationFn: async () => {
      const batch = Math.min(...applying.map((one) => one.batch ?? 0));
      const sent = new Date().toISOString();
      await notes.change((document) =>
        patchNotes(document, (one) =>
          one.batch === batch && one.status === "queued" ? { ...one, sent } : one,
        ),
      );
      const waiting = applying.filter((one) => (one.batch ?? 0) === batch);
      await askToApply(client, piece, batch, waiting);
    },
  });
  const now = useNow(applying.length > 0);
  const isUnanswered = applying.some(
    ({ status, sent }) => status === "queued" && (!sent || now - Date.parse(sent) > unansweredMs),
  );
  return { apply, sendAgain, isUnanswered };
}

/** A note that is to be sent anew. */
export function asPending(note: MotionNote): MotionNote {
  return { ...note, status: "pending", batch: undefined, reason: undefined };
}

export function patchNotes<Document extends { readonly notes: readonly MotionNote[] }>(
  document: Document,
  patch: (note: MotionNote) => MotionNote,
): Document {
  return { ...document, notes: document.notes.map(patch) };
}

function useNow(isWatched: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isWatched) return undefined;
    const timer = setInterval(() => setNow(Date.now()), lookAgainMs);
    return () => clearInterval(timer);
  }, [isWatched]);
  return now;
}
