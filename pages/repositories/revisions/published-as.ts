import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

/** A file as somebody was shown it. */
export interface PublishedAs {
  readonly repositoryId: string;
  readonly path: string;
  /** Empty when only the time is known. */
  readonly revisionId: string;
  /** When it was shown, in milliseconds since the epoch; 0 while it isn't saved. */
  readonly publishedAt: number;
  /** How much later it may have been saved. */
  readonly graceMs?: number;
  /** What counts is the file as it is now. */
  readonly newest: boolean;
}

/** A run's files may be saved this much later than the run ends. */
export const runGraceMs = 10_000;

interface MadeFile {
  readonly path: string;
  /** Where it lies, if the record doesn't know. */
  readonly repositoryId: string;
  /** When the run ended that made it, in milliseconds since the epoch; 0 while its records aren't known. */
  readonly endedAt: number;
}

/** What is to be read of a file that a run made. Nothing while the file is on its way. */
export function publishedAs(
  record: PresentedFile | undefined,
  { path, repositoryId, endedAt }: MadeFile,
): PublishedAs | undefined {
  const { published = false, revisionId = "", replaced = false, uploading = false } = record ?? {};
  const place = { repositoryId: record?.repositoryId || repositoryId, path };
  if (published && revisionId) return { ...place, revisionId, publishedAt: endedAt || 1, newest: false };
  if (replaced) return newestOf(place.repositoryId, path);
  if (uploading || endedAt === 0) return undefined;
  return { ...place, revisionId: "", publishedAt: endedAt, graceMs: runGraceMs, newest: false };
}

/** A file as it is now. */
export function newestOf(repositoryId: string, path: string): PublishedAs {
  return { repositoryId, path, revisionId: "", publishedAt: 1, newest: true };
}

interface ShownFile {
  /** The service says that another file took its place. */
  readonly replaced?: boolean | undefined;
  readonly contentId?: string | undefined;
}

/** Whether a file isn't what it was when it was shown. */
export function hasChanged(
  { replaced, contentId }: ShownFile,
  file: { readonly current: boolean; readonly contentId: string } | undefined,
): boolean {
  return replaced === true || (file?.current === true && !!contentId && file.contentId !== contentId);
}
