import { thumbHashToDataURL } from "thumbhash";

const shortestHash = 5;
const longestHash = 64;

/** The blurred picture that a hash stands for, as wide and high as the file itself; empty without a usable hash. */
export function thumbhashDataUrl(hash: Uint8Array | undefined, width = 0, height = 0): string {
  if (!hash || hash.length < shortestHash || hash.length > longestHash) return "";
  let picture: string;
  try {
    picture = thumbHashToDataURL(hash);
  } catch {
    return "";
  }
  if (width <= 0 || height <= 0) return picture;
  const size = `width="${width}" height="${height}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><image ${size} preserveAspectRatio="none" href="${picture}"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
