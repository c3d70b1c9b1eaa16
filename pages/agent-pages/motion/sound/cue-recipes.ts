import { type CueKind, cueSpan, type SoundCue } from "./cues.ts";
import { noteEnvelope } from "./envelopes.ts";
import { filter, glide, mix, noiseSource, run, semitoneRatio } from "./sources.ts";
import { scheduleTyping } from "./typing-recipe.ts";

/** Schedules what a cue sounds like into its bus. */
type CueRecipe = (cue: SoundCue, bus: AudioNode) => void;

export const cueRecipes: Readonly<Record<CueKind, CueRecipe>> = {
  hit(cue, bus) {
    const { context } = bus;
    const { at, pitch } = cue;
    const [, end] = cueSpan(cue);
    const body = new OscillatorNode(context);
    glide(body.frequency, [
      [at, 140 * semitoneRatio(pitch)],
      [at + 0.14, 48 * semitoneRatio(pitch)],
    ]);
    body.connect(noteEnvelope(context, { peak: 0.9, start: at, top: at + 0.004, end })).connect(bus);
    run(body, at, end + 0.01);

    const click = noiseSource(context, cue.id, 0.06);
    click
      .connect(filter(context, "highpass", 2400))
      .connect(noteEnvelope(context, { peak: 0.25, start: at, top: at + 0.002, end: at + 0.05 }))
      .connect(bus);
    run(click, at, at + 0.06);
  },

  whoosh(cue, bus) {
    const { context } = bus;
    const { at } = cue;
    const [start, end] = cueSpan(cue);
    const air = noiseSource(context, cue.id, cue.dur + 0.05);
    const band = filter(context, "bandpass", 400, 1.1);
    glide(band.frequency, [
      [Math.max(0, start), 400],
      [Math.max(start + 0.01, at), 3600],
      [Math.max(at + 0.01, end), 1400],
    ]);
    const panner = new StereoPannerNode(context);
    panner.pan.setValueAtTime(-0.5, Math.max(0, start));
    panner.pan.linearRampToValueAtTime(0.5, Math.max(start + 0.001, end));
    air
      .connect(band)
      .connect(noteEnvelope(context, { peak: 0.55, start, top: at, end }))
      .connect(panner)
      .connect(bus);
    run(air, start, end + 0.01);
  },

  riser(cue, bus) {
    const { context } = bus;
    const { at } = cue;
    const [start] = cueSpan(cue);
    const from = Math.max(0, start);
    const top = Math.max(start + 0.01, at);
    const air = noiseSource(context, cue.id, cue.dur + 0.1);
    const opening = filter(context, "lowpass", 300, 2);
    glide(opening.frequency, [
      [from, 300],
      [top, 7000],
    ]);
    air
      .connect(opening)
      .connect(noteEnvelope(context, { peak: 0.35, start, top: at, end: at + 0.08 }))
      .connect(bus);
    run(air, start, at + 0.1);

    const tone = new OscillatorNode(context, { type: "sawtooth" });
    glide(tone.frequency, [
      [from, 110 * semitoneRatio(cue.pitch)],
      [top, 220 * semitoneRatio(cue.pitch)],
    ]);
    tone
      .connect(filter(context, "lowpass", 1800))
      .connect(noteEnvelope(context, { peak: 0.12, start, top: at, end: at + 0.06 }))
      .connect(bus);
    run(tone, start, at + 0.08);
  },

  tick({ at, pitch }, bus) {
    const { context } = bus;
    const tone = new OscillatorNode(context, { type: "triangle", frequency: 2400 * semitoneRatio(pitch) });
    tone
      .connect(filter(context, "highpass", 1200))
      .connect(noteEnvelope(context, { peak: 0.18, start: at, top: at + 0.001, end: at + 0.035 }))
      .connect(bus);
    run(tone, at, at + 0.04);
  },

  type: scheduleTyping,

  pop({ at, pitch }, bus) {
    const { context } = bus;
    const tone = new OscillatorNode(context);
    glide(tone.frequency, [
      [at, 620 * semitoneRatio(pitch)],
      [at + 0.08, 260 * semitoneRatio(pitch)],
    ]);
    tone
      .connect(noteEnvelope(context, { peak: 0.4, start: at, top: at + 0.003, end: at + 0.12 }))
      .connect(bus);
    run(tone, at, at + 0.13);
  },

  swell(cue, bus) {
    const { context } = bus;
    const { at, pitch } = cue;
    const [start, end] = cueSpan(cue);
    const opening = filter(context, "lowpass", 400, 0.8);
    glide(opening.frequency, [
      [Math.max(0, start), 400],
      [Math.max(start + 0.01, at), 2600],
    ]);
    opening.connect(noteEnvelope(context, { peak: 0.22, start, top: at, end })).connect(bus);
    const voices = swellVoices.map(([interval, detune]) => {
      const frequency = 220 * semitoneRatio(pitch + interval);
      const voice = new OscillatorNode(context, { type: "triangle", frequency, detune });
      run(voice, start, end + 0.01);
      return voice;
    });
    mix(voices, opening);
  },
};

/** An octave and its fifth, in semitones, each a few cents off so that they shimmer. */
const swellVoices = [
  [0, -6],
  [7, 5],
  [12, -3],
] as const;
