import type { DrawingOrder, DrawnPicture } from "./draw-svg.ts";

// Runs in a page and a process of its own, so that a drawing that never ends holds up nobody else.

/** In pixels. The text in larger drawings gets lost. */
const largestSide = 100_000;
/** How many equal pictures tell that a drawing stands still. It may begin to move later. */
const stillPictures = 100;
const stillMs = 1000;
/** What nobody asks for any more stands still. */
const restMs = 2 * stillMs;
/** A window that nobody sees has no frames to wait for. */
const longestFramesMs = 1000;

/** Names movements, which need not happen. */
const moving = /<(?:[\w-]+:)?(?:animate|set\b)|@(?:-webkit-)?keyframes/i;

const canvas = document.createElement("canvas");
// Read often, it is drawn in this process. The one for graphics is everybody's.
const context = canvas.getContext("2d", { willReadFrequently: true })!;
let text: string | undefined;
let image = new Image();
let pixels = new Uint32Array();
let equalPictures = 0;
let resting: ReturnType<typeof setTimeout> | undefined;

addEventListener("message", ({ source, ports: [port] }) => {
  if (source !== parent || !port) return;
  port.addEventListener("message", ({ data }: MessageEvent<DrawingOrder>) => {
    draw(data).then(
      (picture) => port.postMessage(picture, [picture.bitmap]),
      () => port.postMessage(undefined),
    );
  });
  port.start();
});

async function draw(order: DrawingOrder): Promise<DrawnPicture> {
  clearTimeout(resting);
  if (order.text !== text) {
    image.remove();
    text = undefined;
    image = await open(order.text);
    text = order.text;
  }
  await show(order.scheme);
  const own = image.getBoundingClientRect();
  const { width, height } = order.space ?? own;
  const scale = Math.min(width / own.width, height / own.height);
  canvas.width = Math.max(1, Math.round(own.width * scale));
  canvas.height = Math.max(1, Math.round(own.height * scale));
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  resting = setTimeout(() => image.remove(), restMs);
  const bitmap = await createImageBitmap(canvas);
  return moving.test(text) ? { bitmap, changesInMs: countEqual() < stillPictures ? 0 : stillMs } : { bitmap };
}

/** How many pictures in a row looked like this one. */
function countEqual(): number {
  const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
  const last = pixels;
  pixels = new Uint32Array(data.buffer);
  const isEqual = pixels.length === last.length && pixels.every((pixel, index) => pixel === last[index]);
  equalPictures = isEqual ? equalPictures + 1 : 0;
  return equalPictures;
}

async function open(svg: string): Promise<HTMLImageElement> {
  const opened = await decode(svg);
  const sides = [opened.naturalWidth, opened.naturalHeight];
  return Math.min(...sides) < 1 || Math.max(...sides) > largestSide ? decode(withoutSize(svg)) : opened;
}

async function decode(svg: string): Promise<HTMLImageElement> {
  const decoded = new Image();
  // As a picture, it runs no script and loads nothing. From another kind of address, its pixels couldn't be read.
  decoded.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await decoded.decode();
  return decoded;
}

/** A size that no screen has may be one in meters. What the drawing shows of its content tells its shape, too. */
function withoutSize(svg: string): string {
  const drawing = new DOMParser().parseFromString(svg, "image/svg+xml");
  const root = drawing.documentElement;
  if (root.hasAttribute("viewBox")) for (const name of ["width", "height"]) root.removeAttribute(name);
  return new XMLSerializer().serializeToString(drawing);
}

/** Only in the page does a drawing move, and hear of its colours when the page is drawn. */
async function show(scheme: string): Promise<void> {
  if (image.isConnected && image.style.colorScheme === scheme) return;
  // What can't be seen at all never gets to the process for graphics.
  image.style.cssText = `position: absolute; top: 0; left: 0; opacity: 0; color-scheme: ${scheme}`;
  document.body.append(image);
  await new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(resolve));
    setTimeout(resolve, longestFramesMs);
  });
}
