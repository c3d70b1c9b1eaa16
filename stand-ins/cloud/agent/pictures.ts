/*
 * Draws fixed scenes as PNG pictures, and makes altered copies of pictures given as bytes. A scene
 * is a function that paints onto one shared context from back to front, because a later shape
 * covers an earlier one: sky, then glow or arch, then table, cups and steam. The small shape
 * functions set the fill or stroke they need on that context and mostly leave it set. The
 * functions that alter a picture decode it, paint it at its own size onto a new canvas, draw over
 * it and encode the result.
 */
import { createCanvas, loadImage, type SKRSContext2D } from "@napi-rs/canvas";

export interface Picture {
  readonly png: Buffer;
  readonly width: number;
  readonly height: number;
}

const width = 1200;
const height = 1500;
/**
 * The sky gradient ends and the front of the table starts at this height, and cups and steam are
 * placed relative to it. The oval table top reaches higher, to 940 in the middle.
 */
const tableTop = 1040;

/** What the agent can draw, by name: stoneware in different light. */
export const scenes = {
  "Morning light": (context: SKRSContext2D) => {
    sky(context, ["#f7d9b0", "#f3b48b", "#e08a6d"]);
    glow(context, 820, 470, 230, "#fff3d6");
    table(context, "#8c4a3a", "#6f362b");
    cup(context, 560, tableTop + 40, 330, "#f6efe4", "#d9c7b2");
    // The cup's rim is at 1080 - 330 = 750, so steam that starts at 690 clears the rim's oval,
    // which reaches up to 717.
    steam(context, 560, tableTop - 350);
  },
  "Three glazes": (context: SKRSContext2D) => {
    sky(context, ["#dfe8e4", "#bcd0cb", "#93b1ad"]);
    glow(context, 250, 330, 150, "#f8fbf6");
    table(context, "#3f5e5c", "#314b4a");
    cup(context, 270, tableTop + 10, 220, "#c96f4a", "#a65536");
    cup(context, 900, tableTop + 10, 220, "#2f4858", "#223644");
    cup(context, 585, tableTop + 90, 270, "#efe3cd", "#d2c0a1");
  },
  "Out of the kiln": (context: SKRSContext2D) => {
    sky(context, ["#2b1d2a", "#47242c", "#7a3526"]);
    // Must come before the table, whose oval top hides the feet of the arch.
    arch(context);
    table(context, "#241820", "#1a1118");
    cup(context, 600, tableTop + 30, 300, "#e7b07a", "#b9713f");
    steam(context, 600, tableTop - 300);
  },
} as const;

export type Scene = keyof typeof scenes;

export async function drawScene(scene: Scene): Promise<Picture> {
  const canvas = createCanvas(width, height);
  scenes[scene](canvas.getContext("2d"));
  return { png: await canvas.encode("png"), width, height };
}

/** What is laid over a picture to change its light. */
const lights = {
  warmer: { colour: "#ff9a3c", mode: "soft-light" },
  cooler: { colour: "#3c8cff", mode: "soft-light" },
  darker: { colour: "#9a9aa4", mode: "multiply" },
  brighter: { colour: "#3c3a34", mode: "screen" },
} as const;

export type Light = keyof typeof lights;

/**
 * The cast holds because the keys come from the literal above, in the order written there.
 */
export const lightNames = Object.keys(lights) as readonly Light[];

/** The same picture in another light. */
export async function relight(bytes: Buffer, light: Light): Promise<Picture> {
  const { colour, mode } = lights[light];
  const picture = await loadImage(bytes);
  const canvas = createCanvas(picture.width, picture.height);
  const context = canvas.getContext("2d");
  context.drawImage(picture, 0, 0);
  // Applies to the fill below, which blends with the picture already drawn. With "multiply", for
  // example, white turns into the colour itself and black stays black.
  context.globalCompositeOperation = mode;
  context.fillStyle = colour;
  context.fillRect(0, 0, picture.width, picture.height);
  return { png: await canvas.encode("png"), width: picture.width, height: picture.height };
}

/** The same picture with a line of text at its top. */
export async function writeOnPicture(bytes: Buffer, text: string): Promise<Picture> {
  const picture = await loadImage(bytes);
  const canvas = createCanvas(picture.width, picture.height);
  const context = canvas.getContext("2d");
  context.drawImage(picture, 0, 0);
  context.fillStyle = "#6f362b";
  // Scales with the picture: 1200 pixels wide gives letters of about 133 pixels. The text is
  // neither wrapped nor shrunk, so a long line runs off both sides equally.
  context.font = `600 ${picture.width / 9}px Georgia, serif`;
  context.textAlign = "center";
  context.fillText(text, picture.width / 2, picture.height * 0.14);
  return { png: await canvas.encode("png"), width: picture.width, height: picture.height };
}

function sky(context: SKRSContext2D, colours: readonly string[]): void {
  const gradient = context.createLinearGradient(0, 0, 0, tableTop);
  // Spreads the colours evenly: three land at 0, 0.5 and 1. At least two are needed, since one
  // would give 0 / 0.
  for (const [index, colour] of colours.entries())
    gradient.addColorStop(index / (colours.length - 1), colour);
  context.fillStyle = gradient;
  context.fillRect(0, 0, width, height);
}

function glow(context: SKRSContext2D, x: number, y: number, radius: number, colour: string): void {
  // Without save and restore, the shadow would also fall around the shapes drawn later.
  context.save();
  context.shadowColor = colour;
  context.shadowBlur = radius;
  disc(context, x, y, radius, radius, colour);
  context.restore();
}

function table(context: SKRSContext2D, top: string, front: string): void {
  context.fillStyle = front;
  context.fillRect(0, tableTop, width, height - tableTop);
  // With a radius of 900 around the middle, the oval runs from -300 to 1500, so its ends lie
  // outside the canvas and the edge looks like a gentle curve.
  disc(context, width / 2, tableTop + 30, width * 0.75, 130, top);
}

/**
 * Builds a cup that stands on bottom and is size high; the other measures are shares of size. The
 * order matters: shadow, handle, body, rim, then the drink, which is smaller than the rim so that
 * a ring of glaze stays visible.
 */
function cup(
  context: SKRSContext2D,
  x: number,
  bottom: number,
  size: number,
  glaze: string,
  shade: string,
): void {
  const top = bottom - size;
  const half = size * 0.46;
  disc(context, x + size * 0.1, bottom, half * 1.15, size * 0.09, "rgba(20, 10, 10, 0.28)");
  context.strokeStyle = shade;
  context.lineWidth = size * 0.09;
  context.beginPath();
  // The angles cover roughly the right half of the oval. Its open ends lie under the body, which
  // is painted afterwards.
  context.ellipse(x + half * 0.98, top + size * 0.45, size * 0.2, size * 0.24, 0, -1.5, 1.6);
  context.stroke();
  const body = context.createLinearGradient(x - half, 0, x + half, 0);
  body.addColorStop(0, shade);
  body.addColorStop(0.35, glaze);
  body.addColorStop(1, shade);
  context.fillStyle = body;
  context.beginPath();
  context.moveTo(x - half, top);
  // Both curves meet at the middle of the foot with level control points, so the base is round,
  // without a corner.
  context.bezierCurveTo(x - half, bottom - size * 0.2, x - half * 0.8, bottom, x, bottom);
  context.bezierCurveTo(x + half * 0.8, bottom, x + half, bottom - size * 0.2, x + half, top);
  context.fill();
  disc(context, x, top, half, size * 0.1, glaze);
  disc(context, x, top + size * 0.012, half * 0.88, size * 0.075, "#3b2117");
}

function steam(context: SKRSContext2D, x: number, bottom: number): void {
  // The cap stays set on the context. In the scenes here steam is painted last, so no later stroke
  // picks it up.
  context.lineCap = "round";
  for (const [offset, length] of [
    [-70, 190],
    [0, 260],
    [75, 170],
  ] as const) {
    context.strokeStyle = "rgba(255, 255, 255, 0.35)";
    context.lineWidth = 16;
    context.beginPath();
    context.moveTo(x + offset, bottom);
    // Bends 60 pixels left at a third of the way and 60 right at two thirds, which makes an S that
    // ends straight above its start.
    context.bezierCurveTo(
      x + offset - 60,
      bottom - length / 3,
      x + offset + 60,
      bottom - length / 1.5,
      x + offset,
      bottom - length,
    );
    context.stroke();
  }
}

function arch(context: SKRSContext2D): void {
  const fire = context.createRadialGradient(600, 760, 60, 600, 700, 520);
  fire.addColorStop(0, "#ffe2a0");
  fire.addColorStop(0.45, "#f08a3c");
  fire.addColorStop(1, "#6b2418");
  context.fillStyle = fire;
  context.strokeStyle = "#1d1218";
  context.lineWidth = 60;
  context.beginPath();
  context.moveTo(220, tableTop);
  context.lineTo(220, 600);
  context.bezierCurveTo(220, 120, 980, 120, 980, 600);
  context.lineTo(980, tableTop);
  // Filling closes the shape along the ground by itself, while the stroke leaves that side open,
  // so the arch has no line across its foot.
  context.fill();
  context.stroke();
}

/**
 * Across and down are radii, not full widths. The fill colour stays set afterwards.
 */
function disc(
  context: SKRSContext2D,
  x: number,
  y: number,
  across: number,
  down: number,
  colour: string,
): void {
  context.fillStyle = colour;
  context.beginPath();
  context.ellipse(x, y, across, down, 0, 0, 2 * Math.PI);
  context.fill();
}
