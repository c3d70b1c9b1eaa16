import { useMutation } from "@tanstack/react-query";
import { use, useEffect, useState } from "react";
import { SessionClientContext } from "~/pages/conversation/live/session-client.ts";
import {
  drawableNotes,
  momentAfter,
  type MotionNotesDocument,
  patchNotes,
  type StoredRecord,
} from "../../data/notes-document.ts";
import { type AskedPiece, askToApply } from "../../data/requests.ts";
import type { MotionNotes } from "../../data/use-motion-notes.ts";
import { endPieceFailure, tellPieceFailure } from "../motion-toast.ts";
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
    onSuccess: endPieceFailure,
    mutationFn: async () => {
      await levelsKept();
      // Those that the person knows of; what others have added since waits for its own turn.
      const ids = new Set<unknown>(
        (await notes.settled()).notes.filter(({ status }) => status === "pending").map(({ id }) => id),
      );
      const now = Date.now();
      const written = await notes.change((document) => {
        const batch = 1 + Math.max(0, ...drawableNotes(document).notes.map((one) => one.batch ?? 0));
        const sent = sentAfter(document, now);
        return patchNotes(document, (one) =>
          ids.has(one["id"]) && one["status"] === "pending" ? { ...one, status: "queued", batch, sent } : one,
        );
      });
      const queued = written.notes.filter(({ id, status }) => ids.has(id) && status === "queued");
      const batch = queued[0]?.batch;
      if (batch === undefined) return;
      try {
        await askToApply(client, piece, batch, queued);
      } catch (error) {
        await notes
          .change((document) =>
            patchNotes(document, (one) =>
              one["status"] === "queued" && one["batch"] === batch ? asPending(one) : one,
            ),
          )
          .catch(console.error);
        throw error;
      }
    },
  });
  const sendAgain = useMutation({
    onError,
    mutationFn: async () => {
      const batch = Math.min(...applying.map((one) => one.batch ?? 0));
      const now = Date.now();
      await notes.change((document) => {
        const sent = sentAfter(document, now);
        return patchNotes(document, (one) =>
          one["status"] === "queued" && (one["batch"] ?? 0) === batch ? { ...one, sent } : one,
        );
      });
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
export function asPending({ batch: _batch, reason: _reason, ...note }: StoredRecord): StoredRecord {
  return { ...note, status: "pending" };
}

/** Notes that were sent before a restore count as earlier ones, so none of the later ones may look so. */
function sentAfter(document: MotionNotesDocument, now: number): string {
  return momentAfter(drawableNotes(document).restores.at(-1)?.at ?? "", now);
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
