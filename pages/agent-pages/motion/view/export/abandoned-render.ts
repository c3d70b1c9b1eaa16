import type { MotionNotesDocument, StoredRecord } from "../../data/notes-document.ts";

export const notInstalledReason = "Zumo’s renderer wasn’t installed.";
const stoppedReason = "It stopped before it finished.";

/** What happened about the renderer while a render waited, by the moment it was asked for. */
const asks = new Map<string, { readonly wasAsked: boolean; readonly wasInstalled: boolean }>();

export function noteRenderAsk(renderAt: string, isAsked: boolean, isInstalling: boolean): void {
  const before = asks.get(renderAt);
  asks.set(renderAt, {
    wasAsked: isAsked || (before?.wasAsked ?? false),
    wasInstalled: isInstalling || (before?.wasInstalled ?? false),
  });
}

/** Ends a render that nobody works on, and says why. One that has ended meanwhile stays as it is. */
export function failAbandonedRender(document: MotionNotesDocument, renderAt: string): MotionNotesDocument {
  const isAbandoned = ({ state, at }: StoredRecord): boolean => state === "queued" && at === renderAt;
  if (!document.renders.some(isAbandoned)) return document;
  const ask = asks.get(renderAt);
  const reason = ask?.wasAsked && !ask.wasInstalled ? notInstalledReason : stoppedReason;
  return {
    ...document,
    renders: document.renders.map((one) => (isAbandoned(one) ? { ...one, state: "failed", reason } : one)),
  };
}
