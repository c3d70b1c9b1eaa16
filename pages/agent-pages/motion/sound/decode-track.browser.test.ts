/*
 * Checks that a track is decoded to two channels at the rate of the mix, and that overlong or
 * unreadable bytes are refused. The sound files are built in memory as 16-bit WAVE, so each test
 * picks its own rate, length and sides.
 */
import { expect, test } from "vitest";
import { decodeMotionTrack } from "./decode-track.ts";
import { isSame, peakOf, tone } from "./testing/listen.ts";

/** A sound file that holds its samples as they are, in one channel for each side. */
function waveFile(sampleRate: number, ...sides: readonly Float32Array[]): ArrayBuffer {
  // Two bytes a sample; the first side sets the length, so the others must be as long.
  const size = sides.length * 2 * sides[0]!.length;
  const view = new DataView(new ArrayBuffer(44 + size));
  const write = (place: number, text: string) => {
    new Uint8Array(view.buffer, place).set(new TextEncoder().encode(text));
  };
  write(0, "RIFF");
  view.setUint32(4, 36 + size, true);
  write(8, "WAVEfmt ");
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, sides.length, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * 2 * sides.length, true);
  view.setUint16(32, 2 * sides.length, true);
  view.setUint16(34, 16, true);
  write(36, "data");
  view.setUint32(40, size, true);
  for (const [side, samples] of sides.entries())
    for (const [index, sample] of samples.entries())
      view.setInt16(44 + 2 * (index * sides.length + side), sample * 32_767, true);
  return view.buffer;
}

test("a file is decoded at the rate of the mix, one channel on both sides", async () => {
  // The same 48,000 samples declared at 24 kHz last 2 s, hence 96,000 at 48 kHz.
  const mono = await decodeMotionTrack(waveFile(24_000, tone(1, 0.5)));
  expect([mono.sampleRate, mono.channels[0].length]).toEqual([48_000, 96_000]);
  expect(peakOf(mono.channels[0])).toBeCloseTo(0.5, 2);
  expect(isSame(...mono.channels)).toBe(true);

  const stereo = await decodeMotionTrack(waveFile(48_000, tone(1, 0.5), tone(1, 0.25)));
  expect(stereo.channels.map((side) => peakOf(side))).toEqual([
    expect.closeTo(0.5, 2),
    expect.closeTo(0.25, 2),
  ]);
});

test("a file that lasts too long is refused before it fills the memory", async () => {
  const hour = waveFile(1000, new Float32Array(3600 * 1000));
  await expect(decodeMotionTrack(hour)).rejects.toThrow(
    "it lasts 3600 s, and a piece's track may be 240 s at most; trim it first",
  );
  // `decodeAudioData` detaches the buffer it is given, which leaves a length of 0. A length that
  // is still there shows that the duration written in the file was enough to refuse it.
  expect(hour.byteLength, "not even handed to the decoder").toBeGreaterThan(0);
});

test("what isn't a sound fails", async () => {
  // No duration can be read from these bytes, which counts as 0 s and passes the limit, so the
  // error is the decoder's own.
  const page = new TextEncoder().encode("<html>").buffer;
  await expect(decodeMotionTrack(page)).rejects.toThrow("Unable to decode audio data");
});
