import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { Repository } from "../branches.ts";
import { openReadByPath } from "../open-read.ts";
import type { Selector } from "../selectors.ts";

/** A file that can be opened. */
export interface StoredFile {
  readonly url: string;
  readonly contentId: string;
  readonly sizeBytes: number;
  readonly admissionId: string;
  /** A blurred picture of it; empty where there is none, or none yet. */
  readonly thumbhash: Uint8Array;
  /** In pixels; 0 when unknown. */
  readonly width: number;
  readonly height: number;
}

export async function readFileAt(
  repository: Repository,
  selector: Selector,
  path: string,
  signal: AbortSignal,
): Promise<StoredFile> {
  const read = await openReadByPath(repository, selector, normalizeWorkspacePath(path), signal);
  const { selection, thumbhash, imageWidth, imageHeight } = read.entry;
  return {
    url: read.downloadUrl,
    contentId: read.contentId,
    sizeBytes: Number(read.length),
    admissionId: selection?.admissionId ?? "",
    thumbhash,
    width: imageWidth,
    height: imageHeight,
  };
}
