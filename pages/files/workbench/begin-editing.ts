import type { QueryClient } from "@tanstack/react-query";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { editableBytes } from "~/pages/repositories/text-file.ts";
import { previewTextQuery } from "../preview/preview-queries.ts";
import { byteLength } from "./document-size.ts";
import { documentQuery } from "./use-document-edit.ts";

/**
 * Lets the editor begin with the text that shows, so that nobody has to wait before they write. Where that isn't all that
 * the file holds, the editor waits for the file.
 */
export function beginWithShownText(cache: QueryClient, source: RepositorySource, file: FileEntry): void {
  const { queryKey } = documentQuery(source, file.path);
  const admissionId = listedVersion(file);
  if (admissionId && cache.getQueryData(queryKey)?.admissionId === admissionId) return;
  const text = cache.getQueryData(previewTextQuery(source, file).queryKey);
  const nodeId = rawEntryOf(file)?.nodeId;
  if (admissionId && text !== undefined && isWhole(text, file.content?.sizeBytes))
    cache.setQueryData(queryKey, { text, admissionId, nodeId, pending: false });
  else cache.removeQueries({ queryKey, exact: true });
}

/** The version that the folder lists; none while it is still uploading. */
export function listedVersion(file: FileEntry): string {
  return file.pending ? "" : (rawEntryOf(file)?.selection?.admissionId ?? "");
}

/** A preview leaves out the mark of the encoding, and shows a sign in place of bytes that are no text. */
function isWhole(text: string, sizeBytes: bigint | undefined): boolean {
  const size = byteLength(text);
  return size <= editableBytes && BigInt(size) === sizeBytes && !text.includes("\uFFFD");
}
