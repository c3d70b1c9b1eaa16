import { type DecodedTrack, motionSampleRate } from "./samples.ts";
import { motionTrackLimits } from "./sound-design.ts";

/** Decodes an mp3, m4a or wav at the rate of the render. */
export async function decodeMotionTrack(bytes: ArrayBuffer): Promise<DecodedTrack> {
  // A small file can last for hours, which no memory holds once it is decoded.
  requireShort(await writtenDuration(bytes));
  const context = new OfflineAudioContext(2, 1, motionSampleRate);
  const decoded = await context.decodeAudioData(bytes);
  requireShort(decoded.duration);
  const left = decoded.getChannelData(0);
  const right = decoded.numberOfChannels > 1 ? decoded.getChannelData(1) : left;
  return { channels: [left, right], sampleRate: decoded.sampleRate };
}

function requireShort(seconds: number): void {
  const most = motionTrackLimits.seconds;
  if (seconds > most)
    throw new Error(
      `it lasts ${Math.round(seconds)} s, and a piece's track may be ${most} s at most; trim it first`,
    );
}

/** How long a file says it is; 0 when only the decoder can tell. */
async function writtenDuration(bytes: ArrayBuffer): Promise<number> {
  const { BufferSource, Input, MP3, MP4, QTFF, WAVE } = await import("mediabunny");
  const input = new Input({ formats: [MP3, MP4, QTFF, WAVE], source: new BufferSource(bytes) });
  try {
    return await input.computeDuration();
  } catch {
    return 0;
  } finally {
    input.dispose();
  }
}
