/*
 * Lays a fixed-size copy of the thumbnail's picture over the page, moves and scales it to the
 * frame, then uncovers the frame's own media and fades the copy out. The steps depend on their
 * order, and the promise resolves once the copy is gone.
 */
import { nextFrame, sleep, wantsStillness } from "./animation.ts";

interface FlipOptions {
  readonly src?: string;
  readonly radius?: number;
}

const moveMs = 310;
/**
 * flip sleeps for both times in turn, so the copy is removed about 450 ms after it starts to move.
 */
const fadeMs = 140;

/** Zooms a picture from its thumbnail into the frame that shows it large. */
export async function flip(
  thumbnail: HTMLElement | null | undefined,
  frame: HTMLElement | null | undefined,
  { src, radius = 8 }: FlipOptions = {},
): Promise<void> {
  if (!thumbnail || !frame || wantsStillness()) return;
  const picture = src ?? pictureOf(thumbnail);
  const from = thumbnail.getBoundingClientRect();
  const around = frame.getBoundingClientRect();
  // A box without width isn't laid out, and a thumbnail of width 0 would make the scale infinite.
  if (!picture || from.width === 0 || around.width === 0) return;

  // The smaller ratio keeps the whole picture inside: 100 × 50 in a frame of 400 × 400 scales by 4
  // to 400 × 200, with 100 above it.
  const scale = Math.min(around.width / from.width, around.height / from.height);
  const left = around.left + (around.width - from.width * scale) / 2;
  const top = around.top + (around.height - from.height * scale) / 2;

  const copy = document.createElement("img");
  copy.className = "zk-flip";
  copy.alt = "";
  copy.src = picture;
  Object.assign(copy.style, {
    left: `${from.left}px`,
    top: `${from.top}px`,
    width: `${from.width}px`,
    height: `${from.height}px`,
    borderRadius: `${radius}px`,
  });
  document.body.append(copy);
  const media = frame.querySelector<HTMLElement>(":scope > :is(img, video)");
  if (media) Object.assign(media.style, { transition: "none", opacity: "0" });

  // Drawn at its start first, so that it has a place to move from.
  copy.getBoundingClientRect();
  await nextFrame();
  // The copy is scaled, its corners must not be.
  copy.style.transform = `translate(${left - from.left}px, ${top - from.top}px) scale(${scale})`;
  copy.style.borderRadius = `${radius / scale}px`;
  await sleep(moveMs);
  if (media) {
    media.style.opacity = "";
    // Reading the layout applies the opacity while transitions are still off, so the media is
    // there at once beneath the copy.
    media.getBoundingClientRect();
    media.style.transition = "";
  }
  copy.style.opacity = "0";
  await sleep(fadeMs);
  copy.remove();
}

function pictureOf(thumbnail: HTMLElement): string {
  const picture = thumbnail instanceof HTMLImageElement ? thumbnail : thumbnail.querySelector("img");
  return picture?.currentSrc || picture?.src || "";
}
