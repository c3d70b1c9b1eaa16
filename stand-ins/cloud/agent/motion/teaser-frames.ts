import { join } from "node:path";
import { createCanvas, GlobalFonts, Path2D, type SKRSContext2D } from "@napi-rs/canvas";
import { height, lengthOf, type Teaser, width } from "./teaser.ts";

// The pages have it from the asset host.
GlobalFonts.registerFromPath(
  join(
    import.meta.dirname,
    "../../../../node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2",
  ),
  "Inter",
);

/** Draws the piece as it is at a moment, the way a browser would show its page. */
export function drawTeaser(context: SKRSContext2D, { scenes }: Teaser, seconds: number): void {
  let start = 0;
  const scene = scenes.find((one) => (start += one.seconds) > seconds) ?? scenes.at(-1)!;
  const inScene = seconds - (start - scene.seconds);
  const [top, bottom] = scene.sky;
  const sky = context.createLinearGradient(0, 0, 0, height);
  sky.addColorStop(0, top);
  sky.addColorStop(1, bottom);
  context.fillStyle = sky;
  context.fillRect(0, 0, width, height);

  context.save();
  context.translate(40 - (80 * inScene) / scene.seconds, 0);
  for (const { path, fill, size = 1 } of scene.shapes) {
    const shape = new Path2D(path);
    const [left, upper, right, lower] = shape.computeTightBounds();
    context.save();
    context.translate(((left + right) / 2) * (1 - size), ((upper + lower) / 2) * (1 - size));
    context.scale(size, size);
    context.fillStyle = fill;
    // oxlint-disable-next-line unicorn/no-array-fill-with-reference-type -- a drawing, not a list
    context.fill(shape);
    context.restore();
  }
  context.restore();

  context.fillStyle = scene.ink;
  context.textBaseline = "middle";
  const write = (text: string, { middle, size, weight, spacing = 0, delay, opacity = 1 }: TextLook) => {
    const arrived = 1 - (1 - Math.min(1, Math.max(0, (inScene - delay) / 0.8))) ** 3;
    context.globalAlpha = arrived * opacity;
    context.font = `${weight} ${size}px Inter, sans-serif`;
    context.letterSpacing = `${spacing * size}px`;
    context.fillText(text, 96, middle + 60 * (1 - arrived));
    context.globalAlpha = 1;
  };
  const size = Math.round(88 * scene.size);
  write(scene.line, { middle: 294, size, weight: 650, spacing: -0.03, delay: 0.2 });
  write(scene.detail, { middle: 392, size: 34, weight: 400, delay: 0.6, opacity: 0.8 });
}

interface TextLook {
  readonly middle: number;
  readonly size: number;
  readonly weight: number;
  /** Between the letters, in parts of their size. */
  readonly spacing?: number;
  readonly delay: number;
  readonly opacity?: number;
}

const step = 0.5;
const cell = { w: 160, h: 90 };
const columns = 8;

/** Small stills of the whole piece in one picture, and what describes them. */
export async function drawStoryboard(teaser: Teaser, page: string) {
  const duration = lengthOf(teaser);
  const count = Math.ceil(duration / step);
  const canvas = createCanvas(columns * cell.w, Math.ceil(count / columns) * cell.h);
  const context = canvas.getContext("2d");
  for (let index = 0; index < count; index += 1) {
    context.save();
    context.translate((index % columns) * cell.w, Math.floor(index / columns) * cell.h);
    context.beginPath();
    context.rect(0, 0, cell.w, cell.h);
    context.clip();
    context.scale(cell.w / width, cell.h / height);
    // Early in its stretch, so that a still rarely shows the scene after the one it stands in.
    drawTeaser(context, teaser, (index + 0.1) * step);
    context.restore();
  }
  return { facts: { page, duration, step, cell, columns, count }, jpeg: await canvas.encode("jpeg", 80) };
}
