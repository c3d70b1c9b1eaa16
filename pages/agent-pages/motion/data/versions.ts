import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { timestampMs } from "~/pages/conversation/live/model/timestamps.ts";
import type { MotionNotesDocument, MotionRestore } from "./notes-document.ts";

type Presentation = Pick<PresentedUi, "revisionId" | "presentedAt">;

export interface MotionVersion {
  /** From 1. */
  readonly number: number;
  /** Of the piece's page. */
  readonly revision: string;
  readonly at: string;
  readonly by: string;
  readonly note?: string;
}

/** The page as it is now, which the agent may have changed since it last presented it. */
export interface PageHead {
  readonly revision: string;
  readonly atMs: number;
}

const agentName = "Zumo";

/** The versions of a piece, the newest last: each time it was presented, and each time one was restored. */
export function motionVersions(
  { restores }: Pick<MotionNotesDocument, "restores">,
  presentations: readonly Presentation[],
): readonly MotionVersion[] {
  const events: readonly {
    readonly atMs: number;
    readonly revision: string;
    readonly restore?: MotionRestore;
  }[] = [
    ...presentations.map((one) => ({ atMs: timestampMs(one.presentedAt), revision: one.revisionId })),
    ...restores.map((restore) => ({
      atMs: Date.parse(restore.at) || 0,
      revision: restore.revision,
      restore,
    })),
  ];
  const versions: MotionVersion[] = [];
  for (const { atMs, revision, restore } of events.toSorted((one, other) => one.atMs - other.atMs)) {
    const next = (versions.at(-1)?.number ?? 0) + 1;
    versions.push({
      number: restore?.v ?? next,
      revision,
      at: restore?.at ?? new Date(atMs).toISOString(),
      by: restore?.by ?? agentName,
      ...(restore && { note: `Restored v${restore.from}` }),
    });
  }
  return versions;
}

/** Adds the page as it is now, when it is newer than every version. */
export function withPageHead(
  versions: readonly MotionVersion[],
  head: PageHead | undefined,
): readonly MotionVersion[] {
  const last = versions.at(-1);
  const lastMs = last ? Date.parse(last.at) : 0;
  if (!head || head.revision === last?.revision || head.atMs <= lastMs) return versions;
  const at = new Date(head.atMs).toISOString();
  return [...versions, { number: (last?.number ?? 0) + 1, revision: head.revision, at, by: agentName }];
}

/**
 * Which unpresented state of the page is on show; empty for none. It stays when the agent presents it after all, so
 * that the picture needn't load anew.
 */
export function followedRevision(
  followed: string,
  head: PageHead | undefined,
  versions: readonly MotionVersion[],
): string {
  if (!head) return followed;
  if (withPageHead(versions, head) !== versions) return head.revision;
  return head.revision === followed ? followed : "";
}
