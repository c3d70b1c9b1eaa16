import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";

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

export function versionsOfPage(path: string, presented: readonly PresentedUi[]): readonly PresentedUi[] {
  return pageVersions(presented.filter((one) => isSamePage(one.path, path)));
}

export function isSamePage(one: string, other: string): boolean {
  return normalizeWorkspacePath(one) === normalizeWorkspacePath(other);
}
