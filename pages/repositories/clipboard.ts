import { clipboardClient } from "~/pages/api/clients/clipboard.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { drawSvg } from "~/pages/base/drawings/draw-svg.ts";
import { mimeTypeFromName } from "~/pages/base/file-types.ts";
import { isSvgPath } from "~/pages/base/media-kinds.ts";
import type { RepositorySource } from "./branches.ts";
import { fetchBytes, openReadByPath } from "./open-read.ts";
import { selectorOf } from "./selectors.ts";

type Source = RepositorySource | Promise<RepositorySource>;

const png = "image/png";

/** Copies a picture for other apps to paste. The clipboard must be asked at once, while the press still counts. */
export async function copyImageToClipboard(
  source: Source,
  path: string,
  revisionId = "",
  signal?: AbortSignal,
): Promise<void> {
  const picture = readPng(source, path, revisionId, signal);
  await Promise.all([picture, navigator.clipboard.write([new ClipboardItem({ [png]: picture })])]);
}

/** Copies the file itself, for the Finder to paste. */
export async function copyFileToClipboard(
  source: Source,
  path: string,
  revisionId = "",
  signal?: AbortSignal,
): Promise<void> {
  const found = await source;
  const { repository } = found;
  await clipboardClient.copyFile({ repository, selector: selectorOf(found, revisionId), path }, { signal });
}

async function readPng(
  source: Source,
  path: string,
  revisionId: string,
  signal: AbortSignal | undefined,
): Promise<Blob> {
  const found = await source;
  const read = await openReadByPath(found.repository, selectorOf(found, revisionId), path, signal);
  const bytes = await (await fetchBytes(read.downloadUrl, path, signal)).blob();
  return bytes.type === png ? bytes : toPng(bytes, path);
}

async function toPng(bytes: Blob, path: string): Promise<Blob> {
  try {
    const picture = isSvgPath(path)
      ? await drawSvg({ text: await bytes.text(), scheme: "light" })
      : await createImageBitmap(new Blob([bytes], { type: mimeTypeFromName(path) }));
    if (!picture) throw new Error("The drawing can’t be drawn.");
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    canvas.getContext("bitmaprenderer")!.transferFromImageBitmap(picture);
    return await canvas.convertToBlob({ type: png });
  } catch (cause) {
    throw new WordedError("This image couldn’t be copied.", { cause });
  }
}
