import { thumbHashToDataURL } from "thumbhash";

/** The blurred beginning of a picture, until the picture itself is there. */
export function thumbhashDataUrl(thumbhash: Uint8Array | undefined): string | undefined {
  const isWhole = thumbhash && thumbhash.length > 4 && thumbhash.length <= 64;
  return isWhole ? thumbHashToDataURL(thumbhash) : undefined;
}
