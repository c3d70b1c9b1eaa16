/*
 * Builds the brand's drawings as SVG text, paints them as PNGs and saves each file, then a zip of
 * them all. `keep` both saves a file and holds its bytes in `files`, so the zip has to come last.
 * PNGs go through `painted`, which has the browser decode the SVG before a canvas draws it at the
 * asked width.
 */
import { strToU8, zipSync } from "fflate";
import logo from "../../packages/assets/files/logo.svg?raw";
import { saveBlob } from "./save.ts";

const red = "#F82937";
const white = "#FFFFFF";
const letters = /d="([^"]+)"/.exec(logo)![1]!;
const stroke = 'fill="none" stroke-linecap="round" stroke-linejoin="round"';

const wordmark = (color: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="590" height="230" viewBox="0 0 59 23" ${stroke} stroke="${color}" stroke-width="2.7"><path d="${letters}"/></svg>`;

/** The logo's first letter, on the brand's red. Social services cut the square to a circle by themselves. */
const mark = (corner: number, share: number) => {
  const scale = share * 512;
  // The letter spans 2.5 to 12 across and 4.5 to 19 down, so its middle is (7.25, 11.75), and this
  // shift puts that at (256, 256). With a share of 0.038 the scale is 19.456, and left is 256 -
  // 141.056 = 114.944.
  const [left, top] = [256 - 7.25 * scale, 256 - 11.75 * scale];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512" viewBox="0 0 512 512" ${stroke}><rect width="512" height="512" rx="${corner}" fill="${red}"/><path transform="translate(${left} ${top}) scale(${scale})" d="M2.5 4.5H12L2.5 19H12" stroke="${white}" stroke-width="3.2"/></svg>`;
};

window.renderPictures = async () => {
  const files = new Map<string, Uint8Array>();
  const keep = async (name: string, blob: Blob) => {
    files.set(name, new Uint8Array(await blob.arrayBuffer()));
    await saveBlob(name, blob);
  };
  const drawings = [
    ["Zumo-Logo-Red", wordmark(red), 2360],
    ["Zumo-Logo-White", wordmark(white), 2360],
    ["Zumo-Favicon", mark(116, 0.038), 1024],
  ] as const;
  for (const [name, drawing, width] of drawings) {
    await keep(`${name}.svg`, new Blob([strToU8(drawing)]));
    await keep(`${name}.png`, await painted(drawing, width));
  }
  await keep("Zumo-Favicon-X.png", await painted(mark(0, 0.03), 800));
  await keep("Zumo-Favicon-Instagram.png", await painted(mark(0, 0.03), 1080));
  await saveBlob("zumo-brand-kit.zip", new Blob([zipSync(Object.fromEntries(files))]));
};

async function painted(drawing: string, width: number): Promise<Blob> {
  const image = new Image();
  // Encoding is needed because the colours hold a "#", which would otherwise end the data and
  // start a fragment.
  image.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
  await image.decode();
  const canvas = document.createElement("canvas");
  canvas.width = width;
  // Keeps the drawing's proportions: a 590 by 230 wordmark at 2360 wide becomes 920 high.
  canvas.height = Math.round((width * image.height) / image.width);
  canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob!), "image/png"));
}
