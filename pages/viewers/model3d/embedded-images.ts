import { Texture } from "three";
import type { GLTFLoaderPlugin, GLTFParser } from "three/addons/loaders/GLTFLoader.js";
import { drawingLimits } from "~/pages/base/drawing-limits.ts";

interface ImageDefinition {
  readonly uri?: string;
  readonly bufferView?: number;
  readonly mimeType?: string;
}

/** Decodes the pictures inside a GLB itself; the loader would fetch them from addresses that pages may not read. */
export function embeddedImages(parser: GLTFParser): GLTFLoaderPlugin {
  const { images = [] } = parser.json as { readonly images?: readonly ImageDefinition[] };
  const decoded = new Map<number, Promise<Texture>>();
  let pixels = 0;
  const decodeWithinLimit = async (image: ImageDefinition): Promise<Texture> => {
    const texture = await decodeImage(parser, image);
    const { width, height } = texture.image;
    pixels += width * height;
    if (pixels <= drawingLimits.model.pixels) return texture;
    texture.image.close();
    throw new RangeError("The pictures are too large.");
  };
  const loadOther = parser.loadImageSource.bind(parser);
  parser.loadImageSource = async (index, loader) => {
    const image = images[index];
    if (image?.bufferView === undefined) return loadOther(index, loader);
    const known = decoded.get(index);
    if (known) return (await known).clone();
    const texture = decodeWithinLimit(image);
    decoded.set(index, texture);
    return texture;
  };
  return {
    name: "zumo_embedded_images",
    // The loader shows a model without the pictures it can't find, as if it had none.
    beforeRoot() {
      if (images.some(({ uri }) => uri !== undefined && !isInnerUrl(uri)))
        throw new Error("external resource");
      return null;
    },
  };
}

/** Lets nothing be fetched from outside the file. */
export function refuseOuterUrl(url: string): string {
  if (!isInnerUrl(url)) throw new Error("external resource");
  return url;
}

function isInnerUrl(url: string): boolean {
  return url.startsWith("blob:") || url.startsWith("data:");
}

async function decodeImage(parser: GLTFParser, { bufferView, mimeType = "" }: ImageDefinition) {
  const bytes = (await parser.getDependency("bufferView", bufferView!)) as ArrayBuffer;
  const texture = new Texture(
    await createImageBitmap(new Blob([bytes], { type: mimeType }), {
      premultiplyAlpha: "none",
      colorSpaceConversion: "none",
    }),
  );
  texture.userData.mimeType = mimeType;
  texture.needsUpdate = true;
  return texture;
}
