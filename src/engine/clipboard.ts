import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { mkdir, rename } from "node:fs/promises";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { Code, ConnectError, createClient, type ServiceImpl, type Transport } from "@connectrpc/connect";
import type { ClipboardService, CopyFileRequest } from "~/packages/api/gen/zumo/desktop/v1/clipboard_pb.ts";
import { FileService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { isOutOfSpace } from "~/src/shared/out-of-space.ts";
import { removeAll } from "~/src/shared/remove-all.ts";
import { sweepCopies, unfinished } from "./clipboard-files.ts";
import { fileName } from "./file-name.ts";

/** Copies files of the workspace so that other apps can paste them as files. */
export function clipboard(
  api: Transport,
  origin: string,
  folder: string,
  putOnClipboard: (file: string) => Promise<unknown>,
  fetchFile: typeof fetch,
): ServiceImpl<typeof ClipboardService> {
  const files = createClient(FileService, api);
  const swept = sweepCopies(folder, Date.now());
  let current: AbortController | undefined;

  return {
    copyFile: async (request, { signal: caller }) => {
      current?.abort();
      const copy = new AbortController();
      current = copy;
      const cancel = (): void => copy.abort();
      caller.addEventListener("abort", cancel);
      try {
        await swept;
        await copyFile(request, copy.signal);
      } catch (error) {
        throw copy.signal.aborted ? new ConnectError("The copy was canceled.", Code.Canceled) : error;
      } finally {
        caller.removeEventListener("abort", cancel);
      }
      void sweepCopies(folder, Date.now());
      return {};
    },
  };

  async function copyFile(request: CopyFileRequest, signal: AbortSignal): Promise<void> {
    const { repository, selector, path } = request;
    const { entry } = await files.resolvePath({ repository, selector, path }, { signal });
    if (!entry) throw new ConnectError("This file is no longer here.", Code.NotFound);
    const { nodeId, name } = entry;
    const { downloadUrl } = await files.openRead({ repository, selector, nodeId }, { signal });

    const place = join(folder, randomUUID());
    const safeName = fileName(name);
    try {
      const response = await fetchFile(new URL(downloadUrl, origin), { redirect: "error", signal });
      await save(response, place + unfinished, safeName, signal);
      await rename(place + unfinished, place);
      signal.throwIfAborted();
      await putOnClipboard(join(place, safeName)).catch((error: unknown) => {
        throw failure("This file couldn’t be put on the clipboard.", Code.Internal, error);
      });
    } catch (error) {
      for (const left of [place, place + unfinished]) await removeAll(left).catch(() => {});
      if (isOutOfSpace(error)) {
        const text = "This Mac is out of space, so the file couldn’t be copied.";
        throw failure(text, Code.ResourceExhausted, error);
      }
      // What the download met: an answer without a file, a redirect, or a network that went away.
      if (error instanceof TypeError) {
        throw failure(`${name} could not be read. Please try again.`, Code.Unavailable, error);
      }
      throw error;
    }
  }
}

/** Streams the file to the disk, so that its size never counts in memory. */
async function save(response: Response, folder: string, name: string, signal: AbortSignal): Promise<void> {
  if (!response.ok || !response.body) throw new TypeError(`the download answered ${response.status}`);
  await mkdir(folder, { recursive: true });
  await pipeline(response.body, createWriteStream(join(folder, name)), { signal });
}

function failure(text: string, code: Code, cause: unknown): ConnectError {
  return new ConnectError(text, code, undefined, undefined, cause);
}
