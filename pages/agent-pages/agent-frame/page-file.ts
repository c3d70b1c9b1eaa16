import { WordedError } from "~/pages/api/errors.ts";
import { mimeTypeFromName, patternOf } from "~/pages/base/file-types.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import type { Repository } from "~/pages/repositories/branches.ts";
import { openReadByPath } from "~/pages/repositories/open-read.ts";
import type { Selector } from "~/pages/repositories/selectors.ts";
import { agentPageLimits, bytesLimitText } from "../protocol/limits.ts";
import type { PageReadResult } from "../protocol/messages.ts";
import { FinalFrameRefusal } from "./frame-refusal.ts";

const pagedPattern = patternOf("paged");

/** How a page gets a file: as text, as an address that holds the picture or font itself, or as bytes. */
type Form = "text" | "url" | "bytes";

function pageFileType(path: string): string {
  return pagedPattern.test(path) ? mimeTypeFromName(path) : "application/octet-stream";
}

function formOf(type: string): Form {
  if (type.startsWith("text/") || type === "application/json") return "text";
  return type.startsWith("image/") || type.startsWith("font/") ? "url" : "bytes";
}

/** The most that a page may read of a file of this kind. */
export function pageReadCap(path: string): number {
  const { file, media } = agentPageLimits;
  return formOf(pageFileType(path)) === "bytes" ? media : file;
}

/** Reads one file, unless it is larger than the cap. */
export async function readPageFile(
  repository: Repository,
  selector: Selector,
  path: string,
  cap: number,
  signal: AbortSignal,
): Promise<Blob> {
  const { length, downloadUrl } = await openReadByPath(
    repository,
    selector,
    normalizeWorkspacePath(path),
    signal,
  );
  if (length > cap) throw new FinalFrameRefusal(`${path} is larger than ${bytesLimitText(cap)}`);
  const answer = await fetch(downloadUrl, { credentials: "omit", redirect: "error", signal });
  if (!answer.ok) throw new WordedError(`${path} couldn’t be read`);
  return new Blob([await answer.arrayBuffer()], { type: pageFileType(path) });
}

/** A file in the form in which a page gets it. */
export async function pageReadResult(path: string, file: Blob): Promise<PageReadResult> {
  const { type } = file;
  const form = formOf(type);
  switch (form) {
    case "text":
      return { path, type, text: await file.text() };
    case "url":
      return { path, type, url: await dataUrl(file) };
    case "bytes":
      return { path, type, bytes: await file.arrayBuffer() };
    default:
      return form satisfies never;
  }
}

function dataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("The file couldn’t be read.")));
    reader.readAsDataURL(file);
  });
}
