import { createCanvas, loadImage } from "@napi-rs/canvas";
import { readSample } from "../files/sample-contents.ts";
import type { Picture } from "./pictures.ts";

const frames = [
  { still: "morning-table.webp", action: "The table in the first sun", seconds: "0–4" },
  { still: "sage-cup.webp", action: "The sage cup arrives", seconds: "4–8" },
  { still: "cup-close.webp", action: "The glaze, very close", seconds: "8–13" },
  { still: "two-cups.webp", action: "Two cups, no faces", seconds: "13–20" },
  { still: "wide-table.webp", action: "Pull back to the whole table", seconds: "20–26" },
  { still: "dusk-still.webp", action: "Evening, and the name", seconds: "26–30" },
] as const;

const columns = 3;
const margin = 72;
const gap = 48;
const frame = { width: 560, height: 315 };
const captionHeight = 96;

/** The film as a sheet of frames, each with what happens in it and when. */
export async function drawStoryboard(): Promise<Picture> {
  const rows = Math.ceil(frames.length / columns);
  const width = 2 * margin + columns * frame.width + (columns - 1) * gap;
  const height = 2 * margin + rows * (frame.height + captionHeight) - captionHeight / 4;
  const canvas = createCanvas(width, height);
  const context = canvas.getContext("2d");
  context.fillStyle = "#fbf9f5";
  context.fillRect(0, 0, width, height);
  for (const [index, { still, action, seconds }] of frames.entries()) {
    const picture = await loadImage(readSample(still));
    const x = margin + (index % columns) * (frame.width + gap);
    const y = margin + Math.floor(index / columns) * (frame.height + captionHeight);
    // Photos are higher than the film's frame, so they lose some of their top and foot.
    const shown = (picture.width * frame.height) / frame.width;
    const top = (picture.height - shown) / 2;
    context.drawImage(picture, 0, top, picture.width, shown, x, y, frame.width, frame.height);
    context.fillStyle = "#2b2622";
    context.font = "600 24px Inter, sans-serif";
    context.fillText(`${index + 1}  ${action}`, x, y + frame.height + 36);
    context.fillStyle = "#8a8178";
    context.font = "400 20px Inter, sans-serif";
    context.fillText(`${seconds} s`, x, y + frame.height + 64);
  }
  return { png: await canvas.encode("png"), width, height };
}
