import { createCanvas } from "@napi-rs/canvas";
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Mp4OutputFormat, Output } from "mediabunny";
import { drawTeaser } from "./teaser-frames.ts";
import { height, lengthOf, type Teaser, width } from "./teaser.ts";

const framesPerSecond = 10;
const scale = 0.5;
const codec = "av01.0.04M.08";

/**
 * Renders the piece as an MP4, and gives after each frame how far it is. A still picture in AVIF is one frame of AV1
 * video, so a canvas that writes pictures is encoder enough.
 */
export async function* renderTeaser(
  teaser: Teaser,
): AsyncGenerator<{ readonly done: number; readonly total: number }, Buffer> {
  const canvas = createCanvas(width * scale, height * scale);
  const context = canvas.getContext("2d");
  context.scale(scale, scale);
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: "in-memory" }), target });
  const source = new EncodedVideoPacketSource("av1");
  output.addVideoTrack(source, { frameRate: framesPerSecond });
  await output.start();
  const total = Math.round(lengthOf(teaser) * framesPerSecond);
  for (let index = 0; index < total; index += 1) {
    const seconds = index / framesPerSecond;
    drawTeaser(context, teaser, seconds);
    const { data, description } = av1FrameOf(await canvas.encode("avif", { speed: 10, quality: 55 }));
    const decoderConfig = { codec, codedWidth: canvas.width, codedHeight: canvas.height, description };
    await source.add(
      new EncodedPacket(data, "key", seconds, 1 / framesPerSecond),
      index === 0 ? { decoderConfig } : undefined,
    );
    yield { done: index + 1, total };
  }
  await output.finalize();
  return Buffer.from(target.buffer!);
}

/** The frame within an AVIF file, and what a decoder has to know before it. */
function av1FrameOf(file: Buffer): { readonly data: Uint8Array; readonly description: Uint8Array } {
  const config = file.indexOf("av1C");
  // The box that tells where the one picture lies: its version, then the sizes of its fields.
  const place = file.indexOf("iloc") + 4;
  const hasMethod = file[place]! > 0;
  const [offsetSize, lengthSize] = halves(file[place + 4]!);
  const [baseSize] = halves(file[place + 5]!);
  let at = place + 6 + 2 + 2 + (hasMethod ? 2 : 0) + 2;
  const read = (size: number): number => {
    const value = size === 0 ? 0 : file.readUIntBE(at, size);
    at += size;
    return value;
  };
  const base = read(baseSize);
  at += 2;
  const start = base + read(offsetSize);
  return {
    data: new Uint8Array(file.subarray(start, start + read(lengthSize))),
    description: new Uint8Array(file.subarray(config + 4, config - 4 + file.readUInt32BE(config - 4))),
  };
}

function halves(byte: number): readonly [number, number] {
  return [byte >> 4, byte & 15];
}
