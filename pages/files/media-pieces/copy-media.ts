import { Code, ConnectError } from "@connectrpc/connect";
import { isMacPlatform } from "~/pages/platform/media.ts";
import { toast } from "~/pages/ui/toast.tsx";
import type { RepositorySource } from "../client/branches.ts";
import { copyFileToClipboard, copyImageToClipboard } from "../client/clipboard.ts";
import { errorText } from "../client/errors.ts";

export type CopyableMedia = "image" | "video";

/** What can be copied for other apps; videos go as files, which only the Mac's clipboard takes. */
export function copyableMediaKind(mimeType: string): CopyableMedia | undefined {
  if (mimeType.startsWith("image/")) return "image";
  return mimeType.startsWith("video/") && isMacPlatform ? "video" : undefined;
}

const texts = {
  image: { copying: "Copying image…", copied: "Image copied" },
  video: { copying: "Copying video…", copied: "Video copied" },
} as const;

let running: AbortController | undefined;

/** Copies one medium at a time; a new copy ends the last. */
export async function copyMedia(
  kind: CopyableMedia,
  source: RepositorySource | Promise<RepositorySource>,
  path: string,
): Promise<void> {
  running?.abort();
  const own = new AbortController();
  running = own;
  const id = toast(texts[kind].copying);
  try {
    const copy = kind === "image" ? copyImageToClipboard : copyFileToClipboard;
    await copy(source, path, "", own.signal);
    toast.done(id, texts[kind].copied);
  } catch (error) {
    if (own.signal.aborted || isCanceled(error)) toast.close(id);
    else toast.error(errorText(error), { id });
  }
}

function isCanceled(error: unknown): boolean {
  if (error instanceof ConnectError) return error.code === Code.Canceled;
  return error instanceof DOMException && error.name === "AbortError";
}
