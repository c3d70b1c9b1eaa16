import type { SoundCue } from "./cues.ts";
import { hashText, seededRandom } from "./seeded-random.ts";
import { filter, noiseSource, run, semitoneRatio } from "./sources.ts";

const mostKeys = 400;
const keySeconds = 0.02;

function typeKeyCount({ dur, rate = 18 }: SoundCue): number {
  return Math.min(mostKeys, Math.round(dur * rate));
}

/** Keystrokes: one run of noise that a gain opens for each key, on a pitch of its own. */
export function scheduleTyping(cue: SoundCue, bus: AudioNode): void {
  const { at, rate = 18 } = cue;
  // One generator serves all that is drawn, so the order of the draws decides how a cue sounds.
  const random = seededRandom(hashText(cue.id));
  const times = Array.from({ length: typeKeyCount(cue) }, (_, key) => at + (key + 0.6 * random()) / rate);
  const last = times.at(-1);
  if (last === undefined) return;
  const end = last + keySeconds;

  const { context } = bus;
  const pitch = semitoneRatio(cue.pitch);
  const noise = noiseSource(context, cue.id, end - at + 0.02);
  const band = filter(context, "bandpass", 2800 * pitch, 3);
  const gain = new GainNode(context, { gain: 0 });
  gain.gain.setValueAtTime(0, at);
  for (const [key, time] of times.entries()) {
    const next = times[key + 1] ?? end;
    const off = Math.min(time + 0.012, next - 0.0005);
    band.frequency.setValueAtTime((2800 + 1600 * random()) * pitch, time);
    gain.gain.setValueAtTime(0, time);
    gain.gain.linearRampToValueAtTime(0.22 + 0.1 * random(), time + 0.001);
    gain.gain.exponentialRampToValueAtTime(0.0001, Math.max(time + 0.002, off));
    gain.gain.setValueAtTime(0, Math.max(time + 0.003, off + 0.0002));
  }
  noise.connect(band).connect(gain).connect(bus);
  run(noise, at, end);
}
