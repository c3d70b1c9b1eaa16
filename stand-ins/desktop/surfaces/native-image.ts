import { existsSync } from "node:fs";
import { complete } from "../complete.ts";

/** An image that only knows where it came from, and whether there is anything to show. */
function image(source: string, isEmpty: boolean) {
  let template = false;
  return complete("NativeImage", {
    source,
    isEmpty: () => isEmpty,
    setTemplateImage(on: boolean) {
      template = on;
    },
    isTemplateImage: () => template,
    getSize: () => (isEmpty ? { width: 0, height: 0 } : { width: 16, height: 16 }),
    isMacTemplateImage: false,
  });
}

export const nativeImage = complete("nativeImage", {
  createEmpty: () => image("", true),
  createFromPath: (path: string) => image(path, !existsSync(path)),
});
