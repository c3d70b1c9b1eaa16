import { AdmissionState, NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { WordedError } from "~/pages/api/errors.ts";
import type { RepositorySource } from "./branches.ts";
import { findNode } from "./nodes.ts";
import { fetchBytes } from "./open-read.ts";
import { baseName } from "./path-names.ts";
import { branchSelector } from "./selectors.ts";

export interface TextRead {
  readonly text: string;
  /** Given back when the text is saved, so that somebody else's change in between is noticed. */
  readonly admissionId: string;
  /** The file itself, whatever it is called; unknown right after it was made. */
  readonly nodeId?: string | undefined;
  /** Its upload isn't finished, so there is no text yet. */
  readonly pending: boolean;
  /** The file begins with a mark of its encoding, which the text leaves out and a save must write again. */
  readonly hasMark?: boolean;
}

/** Spreadsheet programs read accents rightly only in files that begin with it. */
export const byteOrderMark = "\uFEFF";

/** Longer texts can't be edited in place. */
export const editableBytes = 65_536;

/** A small text file, to be edited in place; null where there is none yet. */
export async function readTextFile(
  source: RepositorySource,
  path: string,
  signal?: AbortSignal,
): Promise<TextRead | null> {
  const node = await findNode(source, path, signal);
  if (!node) return null;
  const name = baseName(path);
  const { nodeId } = node;
  if (node.kind !== NodeKind.FILE) throw new WordedError(`${name} is a folder.`);
  const { state, length = 0n, admissionId = "" } = node.selection ?? {};
  if (state === AdmissionState.PENDING) return { text: "", admissionId, nodeId, pending: true };
  if (length > editableBytes)
    throw new WordedError(`${name} is larger than 64 KiB, so it can't be edited here.`);
  const { repository } = source;
  const request = { repository, selector: branchSelector(source), nodeId };
  const { downloadUrl } = await fileClient.openRead(request, { signal });
  const bytes = await (await fetchBytes(downloadUrl, path, signal)).arrayBuffer();
  const text = decodeText(bytes, name);
  const hasMark = text.startsWith(byteOrderMark);
  return { text: hasMark ? text.slice(1) : text, admissionId, nodeId, pending: false, hasMark };
}

/** What isn't read rightly must not be saved either. */
function decodeText(bytes: ArrayBuffer, name: string): string {
  try {
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch (cause) {
    throw new WordedError(`${name} isn't in UTF-8, so it can't be edited here.`, { cause });
  }
}
