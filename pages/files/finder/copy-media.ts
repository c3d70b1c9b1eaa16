import { Code, ConnectError } from "@connectrpc/connect";
import { isMacPlatform } from "~/pages/platform/media.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { copyFileToClipboard, copyImageToClipboard } from "~/pages/repositories/clipboard.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { toast } from "~/pages/ui/toast.tsx";

type CopiedKind = "image" | "video";

/** What of a file's content can be copied; only macOS takes whole files from the clipboard. */
export function copyableMediaKind(mimeType = ""): CopiedKind | undefined {
  if (mimeType.startsWith("image/")) return "image";
  return isMacPlatform && mimeType.startsWith("video/") ? "video" : undefined;
}

/** There is one clipboard, so a new copy ends the one under way. */
let running: AbortController | undefined;

/** Copies a file as it was at a revision, or as it is now. */
export async function copyMedia(
  kind: CopiedKind,
  source: RepositorySource,
  path: string,
  revisionId = "",
): Promise<void> {
  running?.abort();
  const own = new AbortController();
  running = own;
  const id = toast(`Copying ${kind}…`);
  const copy = kind === "image" ? copyImageToClipboard : copyFileToClipboard;
  try {
    await copy(source, path, revisionId, own.signal);
    const text = kind === "image" ? "Image copied" : "Video copied";
    // A long copy outlasts its first toast, so that it has to come again.
    toast.done(toast(text, { id }), text);
  } catch (error) {
    const isCanceled = error instanceof ConnectError && error.code === Code.Canceled;
    if (own.signal.aborted || isCanceled) toast.close(id);
    else toast.error(errorText(error), { id });
  }
}
