import { TextureLoader } from "three";
import type { GLTFLoaderPlugin, GLTFParser } from "three/addons/loaders/GLTFLoader.js";
import { pageFiles } from "../../protocol/page-bridge.ts";

interface Description {
  readonly buffers?: readonly { readonly uri?: string }[];
  readonly images?: readonly { uri?: string }[];
}

/** The loader would fetch all that a model is made of, and a page may fetch nothing, not even from the model itself. */
export function readInPage(parser: GLTFParser): GLTFLoaderPlugin {
  const { buffers = [], images = [] } = parser.json as Description;
  // Pictures load as elements do.
  parser.textureLoader = new TextureLoader(parser.options.manager);
  const loadInner = parser.loadBuffer.bind(parser);
  parser.loadBuffer = async (index) => {
    const uri = buffers[index]?.uri;
    if (uri === undefined) return loadInner(index);
    return uri.startsWith("data:") ? bytesOf(uri) : pageFiles().fileBytes(decodeURIComponent(uri));
  };
  return {
    name: "read_in_page",
    async beforeRoot() {
      const outer = images.filter(({ uri }) => uri !== undefined && !uri.startsWith("data:"));
      await Promise.all(
        outer.map(async (image) => {
          const url = await pageFiles().fileURL(decodeURIComponent(image.uri!));
          if (url !== null) image.uri = url;
        }),
      );
    },
  };
}

function bytesOf(url: string): ArrayBuffer {
  return Uint8Array.from(atob(url.slice(url.indexOf(",") + 1)), (letter) => letter.codePointAt(0)!).buffer;
}
