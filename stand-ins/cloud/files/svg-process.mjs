// Draws the SVG from standard input, its longer side no longer than the number given: first a line with its own size, then
// a PNG. A process of its own, since some take minutes. Plain Node starts it soonest.
import { buffer } from "node:stream/consumers";
import { createCanvas, loadImage } from "@napi-rs/canvas";

const image = await loadImage(await buffer(process.stdin));
const { width, height } = image;
const scale = Math.min(1, Number(process.argv[2]) / Math.max(width, height));
const canvas = createCanvas(Math.max(1, Math.round(width * scale)), Math.max(1, Math.round(height * scale)));
canvas.getContext("2d").drawImage(image, 0, 0, canvas.width, canvas.height);
process.stdout.write(`${JSON.stringify({ width, height })}\n`);
process.stdout.write(await canvas.encode("png"));
