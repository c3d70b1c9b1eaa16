export interface EncodedPicture {
  /** An object URL, for whoever keeps the picture to revoke. */
  readonly url: string;
  readonly width: number;
  readonly height: number;
}

/** The long side of every picture made here, in pixels. */
export const pictureSide = 512;
const quality = 0.85;

export async function encodePictureWebp(
  source: CanvasImageSource,
  width: number,
  height: number,
): Promise<EncodedPicture | undefined> {
  if (!width || !height) return undefined;
  const scale = Math.min(1, pictureSide / Math.max(width, height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  );
  const context = canvas.getContext("2d")!;
  context.imageSmoothingQuality = "high";
  context.drawImage(source, 0, 0, canvas.width, canvas.height);
  const url = URL.createObjectURL(await canvas.convertToBlob({ type: "image/webp", quality }));
  // Decoded before it is shown, so that it appears without a gap.
  const image = new Image();
  image.src = url;
  await image.decode().catch(() => undefined);
  return { url, width, height };
}
