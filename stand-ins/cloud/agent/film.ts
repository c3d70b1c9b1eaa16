/*
 * Cuts a stretch out of the bundled sample film by copying its encoded packets into a new MP4 in
 * memory, without decoding them. The start must therefore fall on a point where the film can be
 * cut.
 */
import {
  BufferSource,
  BufferTarget,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
} from "mediabunny";
import { readSample } from "../files/sample-contents.ts";

/** The sample film; it can be cut every two seconds. */
export const sampleFilm = { file: "first-look.mp4", seconds: 6, resolution: "960 × 540" } as const;

/** A stretch of the sample film, in seconds, as a film of its own. */
export async function cutFilm(from: number, to: number): Promise<Buffer> {
  const input = new Input({ formats: [MP4], source: new BufferSource(readSample(sampleFilm.file)) });
  const track = await input.getPrimaryVideoTrack();
  const decoderConfig = await track?.getDecoderConfig();
  if (!track?.codec || !decoderConfig) throw new Error("The sample film can’t be read.");
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat(), target });
  const source = new EncodedVideoPacketSource(track.codec);
  output.addVideoTrack(source);
  await output.start();
  // The end is left out: from 2 to 4, a packet at 2 moves to 0 and one at 4 is dropped. Without
  // the shift, the new film would begin late.
  for await (const packet of new EncodedPacketSink(track).packets())
    if (packet.timestamp >= from && packet.timestamp < to)
      await source.add(packet.clone({ timestamp: packet.timestamp - from }), { decoderConfig });
  await output.finalize();
  return Buffer.from(target.buffer!);
}
