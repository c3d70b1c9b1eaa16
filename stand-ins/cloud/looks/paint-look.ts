/*
 * Paints a bot in a given colour and encodes it as a picture or a short clip. Each frame is cut
 * from two sheets, one with the white bot and one with a mask that says how strongly the colour
 * applies. Stills use frame 0 alone; a clip runs through all frames, encodes each as a lossy WebP
 * and puts the VP8 data found inside into a WebM container. Nothing is cached, so each call reads
 * its sheets and paints anew.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { type Canvas, createCanvas, type Image, loadImage } from "@napi-rs/canvas";
import {
  ALL_FORMATS,
  BufferSource,
  BufferTarget,
  EncodedPacket,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  Output,
  WebMOutputFormat,
} from "mediabunny";

export type LookForm = "webp" | "avatar.webp" | "png" | "webm" | "mp4";

const frameSize = 320;
const columns = 6;
/**
 * Six rows of six columns; at 12 frames a second the clip lasts 3 seconds.
 */
const frames = 36;
const framesPerSecond = 12;

type Rgb = readonly [number, number, number];

/** Draws the bot painted in a colour: cut out as still, avatar and clip, or before a backdrop as still and clip. */
export async function paintLook(hex: string, form: LookForm): Promise<Buffer> {
  // Expects six hex digits without a "#": "ff8000" gives 255, 128 and 0.
  const color = [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as unknown as Rgb;
  const sheets = { shade: await loadImage(file("shade.webp")), mask: await loadImage(file("mask.webp")) };
  // The sheets are loaded once and shared by all frames of the call; `painted` draws from them
  // without changing them.
  const frame = (index: number) => painted(sheets, index, color);
  switch (form) {
    case "webp":
      return frame(0).encode("webp", 90);
    case "avatar.webp":
      return head(frame(0)).encode("webp", 90);
    case "png":
      return framed(frame(0), color).encode("png");
    case "webm":
      return clip(frame, true);
    case "mp4":
      // Players tell the container by its content, not by the name.
      return clip((index) => framed(frame(index), color), false);
    default:
      return form satisfies never;
  }
}

/** One frame of the white bot, its shell multiplied with the colour where the mask says so. */
function painted(sheets: { readonly shade: Image; readonly mask: Image }, index: number, color: Rgb): Canvas {
  const [shade, mask] = [sheets.shade, sheets.mask].map((sheet) => {
    const canvas = createCanvas(frameSize, frameSize);
    // The sheet is shifted so that the wanted frame lies on the canvas, and the rest falls
    // outside. Frame 8 is in column 2 of row 1, so the sheet moves by -640 and -320.
    const x = -(index % columns) * frameSize;
    canvas.getContext("2d").drawImage(sheet, x, -Math.floor(index / columns) * frameSize);
    return canvas;
  }) as [Canvas, Canvas];
  const context = shade.getContext("2d");
  const image = context.getImageData(0, 0, frameSize, frameSize);
  const masked = mask.getContext("2d").getImageData(0, 0, frameSize, frameSize).data;
  for (let at = 0; at < image.data.length; at += 4) {
    // The mask's red channel gives the share, from 0 (stays white) to 1 (fully coloured). At share
    // 1 and a colour value of 128, a pixel of 200 becomes about 100; at share 0 it stays 200.
    // Alpha isn't touched, so the bot stays cut out.
    const share = masked[at]! / 255;
    for (const channel of [0, 1, 2] as const)
      image.data[at + channel]! *= 1 - share + (share * color[channel]) / 255;
  }
  context.putImageData(image, 0, 0);
  return shade;
}

function head(bot: Canvas): Canvas {
  const canvas = createCanvas(160, 160);
  // Takes the square of 184 pixels around the head and scales it down to 160.
  canvas.getContext("2d").drawImage(bot, 68, 26, 184, 184, 0, 0, 160, 160);
  return canvas;
}

function framed(bot: Canvas, color: Rgb): Canvas {
  const canvas = createCanvas(frameSize, frameSize);
  const context = canvas.getContext("2d");
  // Mixes the colour with a light grey of 246: at a share of 0.22, a channel of 0 becomes 192. A
  // greater share gives a stronger colour, so the backdrop is lighter in the middle than at the
  // rim.
  const tint = (share: number) =>
    `rgb(${color.map((channel) => Math.round(channel * share + 246 * (1 - share))).join(" ")})`;
  const middle = frameSize / 2;
  const backdrop = context.createRadialGradient(middle, middle * 0.84, 32, middle, middle, frameSize * 0.75);
  backdrop.addColorStop(0, tint(0.22));
  backdrop.addColorStop(1, tint(0.55));
  context.fillStyle = backdrop;
  context.fillRect(0, 0, frameSize, frameSize);
  context.drawImage(bot, 0, 0);
  return canvas;
}

/**
 * A lossy WebP picture is one key frame of VP8, so a clip needs no video encoder. The outline that cuts the
 * bot out is the same for every colour and comes from a clip made beforehand.
 */
async function clip(frame: (index: number) => Canvas, isCutOut: boolean): Promise<Buffer> {
  const output = new Output({ format: new WebMOutputFormat(), target: new BufferTarget() });
  const source = new EncodedVideoPacketSource("vp8");
  output.addVideoTrack(source, { frameRate: framesPerSecond });
  // The track has to be added before the start, and packets can only follow after it.
  await output.start();
  const outlines = isCutOut ? await readOutlines() : [];
  const decoderConfig = { codec: "vp8", codedWidth: frameSize, codedHeight: frameSize };
  for (let index = 0; index < frames; index += 1) {
    const data = keyFrameOf(await frame(index).encode("webp", 85));
    // Frames and outlines are paired by position, so the prepared clip must show the same movement
    // in the same order.
    const outline = outlines[index];
    // Frame 6 starts at 0.5 seconds. With an outline, the packet takes over its type and its side
    // data; without one, each packet is a key frame.
    const packet = new EncodedPacket(
      data,
      outline?.type ?? "key",
      index / framesPerSecond,
      1 / framesPerSecond,
      index,
      undefined,
      outline?.sideData,
    );
    await source.add(packet, { decoderConfig });
  }
  await output.finalize();
  // The buffer is there only once the output is finalized.
  return Buffer.from(output.target.buffer!);
}

async function readOutlines(): Promise<readonly EncodedPacket[]> {
  const input = new Input({ formats: ALL_FORMATS, source: new BufferSource(file("outline.webm")) });
  const track = await input.getPrimaryVideoTrack();
  const packets: EncodedPacket[] = [];
  // Packets are read without decoding, since their side data is passed on as it is.
  for await (const packet of new EncodedPacketSink(track!).packets()) packets.push(packet);
  return packets;
}

function keyFrameOf(webp: Buffer): Buffer {
  // The chunks start after the 12 bytes of the file header. Each has a name of 4 bytes, a length
  // of 4 bytes and its data, padded to an even length: 5 bytes of data take up 14 in all. Other
  // chunks, such as one for alpha, are stepped over.
  for (let at = 12; at < webp.length;) {
    const length = webp.readUInt32LE(at + 4);
    // The space belongs to the name: a lossless picture has "VP8L" instead and ends in the error
    // below.
    if (webp.toString("latin1", at, at + 4) === "VP8 ") return webp.subarray(at + 8, at + 8 + length);
    at += 8 + length + (length % 2);
  }
  throw new Error("The picture has no lossy frame.");
}

function file(name: string): Buffer {
  return readFileSync(join(import.meta.dirname, name));
}
