import type { Repository } from "../branches.ts";
import { openReadByPath } from "../open-read.ts";
import type { Selector } from "../selectors.ts";
import { readThumbnail } from "../thumbnails.ts";
import { normalizeWorkspacePath } from "../workspace-path.ts";

/** A file that can be shown. */
export interface StoredFile {
  readonly url: string;
  /** The address of a small picture of it; nothing where there is none. */
  readonly thumbnail: string | undefined;
  readonly contentId: string;
  readonly sizeBytes: number;
  readonly admissionId: string;
  /** A blurred picture of it; empty where there is none, or none yet. */
  readonly thumbhash: Uint8Array;
  /** In pixels; 0 when unknown. */
  readonly width: number;
  readonly height: number;
}

/** Addresses hold for longer. */
export const addressFreshMs = 5 * 60_000;

export async function readFileAt(
  repository: Repository,
  selector: Selector,
  path: string,
  signal: AbortSignal,
): Promise<StoredFile> {
  const read = await openReadByPath(repository, selector, normalizeWorkspacePath(path), signal);
  const { selection, thumbhash, imageWidth, imageHeight } = read.entry;
  // Only what has the one has the other.
  const hasThumbnail = selection && thumbhash.length > 0;
  const thumbnail = hasThumbnail && (await readThumbnail(repository, selection.contentId)).url;
  return {
    url: read.downloadUrl,
    thumbnail: thumbnail || undefined,
    contentId: read.contentId,
    sizeBytes: Number(read.length),
    admissionId: selection?.admissionId ?? "",
    thumbhash,
    width: imageWidth,
    height: imageHeight,
  };
}
