/** How finely the timeline draws sounds. */
export const peaksPerSecond = 200;

/** How loud a sound is from moment to moment, its loudest being 1. */
export function waveformPeaks(
  channels: readonly Float32Array[],
  sampleRate: number,
  perSecond = peaksPerSecond,
): Float32Array {
  const length = channels[0]?.length ?? 0;
  const bucket = Math.max(1, Math.round(sampleRate / perSecond));
  const peaks = new Float32Array(Math.ceil(length / bucket));
  for (const channel of channels)
    for (let index = 0; index < length; index++) {
      const place = Math.floor(index / bucket);
      peaks[place] = Math.max(peaks[place]!, Math.abs(channel[index] ?? 0));
    }
  const loudest = peaks.reduce((most, peak) => Math.max(most, peak), 0);
  return loudest > 0 ? peaks.map((peak) => peak / loudest) : peaks;
}
