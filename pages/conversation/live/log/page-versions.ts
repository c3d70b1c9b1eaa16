import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampMs } from "../model/timestamps.ts";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";

/** The versions of a page that can be opened, the oldest first. One that is still being saved has no revision yet. */
export function pageVersions(presented: readonly PresentedUi[]): readonly PresentedUi[] {
  const byRevision = new Map<string, PresentedUi>();
  for (const version of presented) {
    if (!version.revisionId) continue;
    // The last time that a version was presented counts.
    byRevision.delete(version.revisionId);
    byRevision.set(version.revisionId, version);
  }
  return [...byRevision.values()];
}

/** What was presented of a page. A chat knows of all; who made a version knows of it first. */
export function presentedPage(
  path: string,
  own: readonly PresentedUi[],
  chat: readonly PresentedUi[],
): readonly PresentedUi[] {
  const known = new Set(own.map(({ sessionId }) => sessionId));
  return [...chat.filter(({ sessionId }) => !known.has(sessionId)), ...own]
    .filter((one) => isSamePage(one.path, path))
    .toSorted((one, other) => timestampMs(one.presentedAt) - timestampMs(other.presentedAt));
}

export function isSamePage(one: string, other: string): boolean {
  return normalizeWorkspacePath(one) === normalizeWorkspacePath(other);
}
