const sampleRate = 22_050;
const peaksPerSecond = 20;
const headerLength = 44;

/** A short plucked melody, as a mono WAV file. Notes are semitones above the low A, each a beat long. */
export function melody(notes: readonly number[], beatSeconds = 0.32): Buffer {
  const tail = 1.2;
  const samples = new Float32Array(Math.ceil((notes.length * beatSeconds + tail) * sampleRate));
  for (const [index, note] of notes.entries()) {
    const frequency = 220 * 2 ** (note / 12);
    const start = Math.floor(index * beatSeconds * sampleRate);
    for (let at = start; at < samples.length; at += 1) {
      const seconds = (at - start) / sampleRate;
      const turn = 2 * Math.PI * frequency * seconds;
      const tone = Math.sin(turn) + 0.4 * Math.sin(2 * turn) + 0.15 * Math.sin(3 * turn);
      samples[at] = samples[at]! + 0.22 * tone * Math.exp(-4.5 * seconds) * Math.min(1, seconds * 200);
    }
  }
  const wave = Buffer.alloc(headerLength + samples.length * 2);
  wave.write("RIFF", 0);
  wave.writeUInt32LE(wave.length - 8, 4);
  wave.write("WAVEfmt ", 8);
  wave.writeUInt32LE(16, 16);
  wave.writeUInt16LE(1, 20);
  wave.writeUInt16LE(1, 22);
  wave.writeUInt32LE(sampleRate, 24);
  wave.writeUInt32LE(sampleRate * 2, 28);
  wave.writeUInt16LE(2, 32);
  wave.writeUInt16LE(16, 34);
  wave.write("data", 36);
  wave.writeUInt32LE(samples.length * 2, 40);
  for (const [index, sample] of samples.entries())
    wave.writeInt16LE(Math.round(Math.max(-1, Math.min(1, sample)) * 32_767), headerLength + index * 2);
  return wave;
}

/** How loud a sound is over time, from 0 to 1; nothing for sounds other than 16-bit WAV files. */
export function soundPeaks(bytes: Buffer): { readonly peaks: number[]; readonly perSecond: number } {
  const none = { peaks: [], perSecond: 0 };
  if (bytes.toString("latin1", 0, 4) !== "RIFF" || bytes.toString("latin1", 8, 12) !== "WAVE") return none;
  let rate = 0;
  let frameBytes = 0;
  let bits = 0;
  for (let at = 12; at + 8 <= bytes.length;) {
    const name = bytes.toString("latin1", at, at + 4);
    const start = at + 8;
    const end = Math.min(start + bytes.readUInt32LE(at + 4), bytes.length);
    if (name === "fmt " && end - start >= 16) {
      rate = bytes.readUInt32LE(start + 4);
      frameBytes = bytes.readUInt16LE(start + 12);
      bits = bytes.readUInt16LE(start + 14);
    }
    if (name === "data" && bits === 16 && frameBytes > 0 && rate > 0)
      return {
        peaks: peaksOf(bytes.subarray(start, end), frameBytes * Math.ceil(rate / peaksPerSecond)),
        perSecond: peaksPerSecond,
      };
    // Chunks begin at even places.
    at = end + ((end - start) % 2);
  }
  return none;
}

function peaksOf(samples: Buffer, stretch: number): number[] {
  const peaks: number[] = [];
  for (let start = 0; start < samples.length; start += stretch) {
    let peak = 0;
    for (let at = start; at + 2 <= Math.min(start + stretch, samples.length); at += 2)
      peak = Math.max(peak, Math.abs(samples.readInt16LE(at)));
    peaks.push(peak / 32_768);
  }
  return peaks;
}
