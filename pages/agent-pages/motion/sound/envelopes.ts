/** How loud a note is: nothing until `start`, `peak` at `top`, nothing again at `end`. */
export interface Note {
  readonly peak: number;
  readonly start: number;
  readonly top: number;
  readonly end: number;
}

/** An exponential ramp can't reach zero. */
const nearSilence = 0.0001;

/** A gain that lets a single note through. */
export function noteEnvelope(context: BaseAudioContext, note: Note): GainNode {
  const gain = new GainNode(context, { gain: 0 });
  gain.gain.setValueAtTime(0, Math.max(0, note.start));
  gain.gain.linearRampToValueAtTime(note.peak, Math.max(note.start + 0.001, note.top));
  fadeAfterTop(gain.gain, note);
  return gain;
}

/** A gain that lets note after note through. A soft one rises like breath. */
export function multiNoteEnvelope(
  context: BaseAudioContext,
  notes: readonly Note[],
  attack: "linear" | "soft" = "linear",
): GainNode {
  const gain = new GainNode(context, { gain: 0 });
  gain.gain.setValueAtTime(0, 0);
  for (const written of notes) {
    const note = { ...written, start: Math.max(0, written.start) };
    const { peak, start, top } = note;
    gain.gain.setValueAtTime(0, start);
    if (attack === "soft") gain.gain.setTargetAtTime(peak, start, Math.max(0.001, (top - start) / 3));
    else gain.gain.linearRampToValueAtTime(peak, Math.max(start + 0.001, top));
    fadeAfterTop(gain.gain, note);
  }
  return gain;
}

function fadeAfterTop(gain: AudioParam, { peak, start, top, end }: Note): void {
  gain.setValueAtTime(peak, Math.max(start + 0.001, top));
  gain.exponentialRampToValueAtTime(nearSilence, Math.max(top + 0.002, end));
  gain.setValueAtTime(0, Math.max(top + 0.003, end));
}
