/*
 * Runs the playback on an offline output instead of the page's, and reads from the rendered
 * samples what would have been heard. Events are tied to seconds of the output's clock, so that
 * seeks, changes of speed and of volume fall at exact times.
 */
import { expect, test } from "vitest";
import { type MotionPlayback, openMotionPlayback } from "./motion-playback.ts";
import { motionSampleRate as rate } from "./samples.ts";

/** A sound whose samples tell where they stand in it: a tenth of the second. */
const timeline = bufferOf(Float32Array.from({ length: 8 * rate }, (_, index) => index / rate / 10));

function bufferOf(...sides: readonly Float32Array<ArrayBuffer>[]): AudioBuffer {
  // A single side is put on both channels.
  const channels = sides.length === 1 ? [sides[0]!, sides[0]!] : sides;
  const buffer = new AudioBuffer({
    numberOfChannels: channels.length,
    length: channels[0]!.length,
    sampleRate: rate,
  });
  for (const [channel, samples] of channels.entries()) buffer.copyToChannel(samples, channel);
  return buffer;
}

/** What is heard when these things happen at these seconds. */
async function listen(
  seconds: number,
  events: ReadonlyMap<number, (playback: MotionPlayback) => void>,
): Promise<(time: number) => number> {
  // Rendering halts at each event's time, lets it act and goes on. The halts must be asked for
  // before rendering starts; what happens at 0 is simply done beforehand.
  const output = new OfflineAudioContext(2, seconds * rate, rate);
  const playback = openMotionPlayback(() => output);
  for (const [time, act] of events)
    if (time === 0) act(playback);
    else
      void output.suspend(time).then(() => {
        act(playback);
        // A change of volume doesn't resume the output, so this has to. A `sync` may have resumed
        // it already, and then a rejection here means nothing.
        return output.resume().catch(() => {});
      });
  const heard = (await output.startRendering()).getChannelData(0);
  playback.close();
  return (time) => heard[Math.round(time * rate)]!;
}

test("the sound stays with the picture", async () => {
  const play =
    (at: number, speed = 1) =>
    (playback: MotionPlayback) =>
      playback.sync({ buffer: timeline, at, rate: speed });
  const at = await listen(
    9,
    new Map([
      [0, play(2)],
      // A little off is left alone; more is put right.
      [1, play(3.1)],
      [2, play(4.2)],
      [3, play(1, 2)],
      [4, play(3, 1)],
      [5, play(8)],
      [6, play(1)],
      [7, (playback) => playback.sync(undefined)],
    ]),
  );
  // A sample holds a tenth of its second, so this gives the place in the sound, to 0.1 s.
  const places = [0.5, 1.5, 2.5, 3.5, 4.5, 5.5, 6.5, 7.5].map((time) => Math.round(at(time) * 100) / 10);
  // At 1 s the sound is at 3.0 and the picture at 3.1, within the 0.12 s allowed, so it runs on to
  // 3.5. At 2 s it is 0.2 s off and starts again at 4.2. At double speed it gets from 1 to 2 in
  // half a second. A place of 8 s is the end of the buffer, which stops the sound until the next
  // `sync`.
  expect(places).toEqual([2.5, 3.5, 4.7, 2, 3.5, 0, 1.5, 0]);
});

test("a change of volume takes a moment, and keeps the sound running", async () => {
  const steady = bufferOf(new Float32Array(4 * rate).fill(0.5));
  const at = await listen(
    3,
    new Map([
      [
        0,
        (playback) => {
          // No gain node exists before the first `sync`, so this becomes its initial value, with
          // no fade from 1.
          playback.setVolume(0.5);
          playback.sync({ buffer: steady, at: 0, rate: 1 });
        },
      ],
      [1, (playback) => playback.setVolume(0)],
      [2, (playback) => playback.setVolume(1)],
    ]),
  );
  expect(at(0.5)).toBeCloseTo(0.25, 5);
  // 0.06 s is three time constants of 0.02 s, which leaves e^-3, about 5%, of the level.
  expect(at(1.06)).toBeCloseTo(0.25 * Math.exp(-3), 2);
  expect(at(1.9)).toBeCloseTo(0, 5);
  expect(at(2.9)).toBeCloseTo(0.5, 5);
});

// The mix of 0.5 already holds the music at 0.3, so only the difference is added: 6 dB nearly
// doubles the music and gives about 0.8, and -12 dB takes away three quarters of it, down to about
// 0.275.
test.each([
  [0, 0.5],
  [6, 0.5 + 0.3 * (10 ** (6 / 20) - 1)],
  [-12, 0.5 - 0.3 * (1 - 10 ** (-12 / 20))],
])("music tried at %s dB is mixed in at once", async (change, level) => {
  const [mix, music] = [new Float32Array(rate).fill(0.5), new Float32Array(rate).fill(0.3)];
  const at = await listen(
    1,
    new Map([
      [
        0,
        (playback) => {
          playback.setMusicChange(change);
          // Channels 0 and 1 are the mix, 2 and 3 the music alone.
          playback.sync({ buffer: bufferOf(mix, mix, music, music), at: 0, rate: 1 });
        },
      ],
    ]),
  );
  expect(at(0.5)).toBeCloseTo(level, 3);
});

test("what gets too loud by it is softened", async () => {
  const loud = new Float32Array(rate).fill(0.79);
  const levels = await Promise.all(
    [0, 3, 6].map(async (change) => {
      const at = await listen(
        1,
        new Map([
          [
            0,
            (playback) => {
              playback.setMusicChange(change);
              playback.sync({ buffer: bufferOf(loud, loud, loud, loud), at: 0, rate: 1 });
            },
          ],
        ]),
      );
      return at(0.5);
    }),
  );
  // Unchanged music must pass the curve as it is. Without the curve, 3 dB more would reach about
  // 1.12 and 6 dB about 1.58; with it, both stay below 0.98 and the louder one still comes out
  // louder.
  expect(levels[0]).toBeCloseTo(0.79, 3);
  expect(levels[1]).toBeGreaterThan(0.9);
  expect(levels[2]).toBeGreaterThan(levels[1]!);
  expect(levels[2]).toBeLessThan(0.98);
});
