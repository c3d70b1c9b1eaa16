/*
 * Runs the sound hook and the preview hook in a browser, on its own audio classes. The spies count
 * renders and starts but still let the calls through, so what is awaited is real rendering and
 * playback. Tests change the props through playPiece and poll, because a render finishes some time
 * after the props that asked for it.
 */
import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { sharedVolume } from "~/pages/ui/media/playback.ts";
import { useCuePreviews } from "./cue-previews.ts";
import type { DecodedTrack } from "./samples.ts";
import { normalizeSoundDesign } from "./sound-design.ts";
import { tone } from "./testing/listen.ts";
import { useMotionSound } from "./use-motion-sound.ts";

// The volume is shared by the whole module, so a muted test would otherwise carry over into the
// next one.
afterEach(() => {
  sharedVolume.set({ volume: 1, muted: false });
});

const file: DecodedTrack = { channels: [tone(2, 0.5), tone(2, 0.5)], sampleRate: 48_000 };
const hits = { duration: 2, cues: [{ id: "a", kind: "hit" }] };
const withMusic = { ...hits, music: { src: "theme.mp3" } };

/**
 * Music left undefined counts as still loading, while null counts as a file that failed.
 */
function playPiece(raw: object, music?: DecodedTrack | null) {
  const starts = vi.spyOn(AudioBufferSourceNode.prototype, "start");
  const renders = vi.spyOn(OfflineAudioContext.prototype, "startRendering");
  const first = { design: normalizeSoundDesign(raw), playing: false, tracks: { music } };
  const { result, rerender } = renderHook(
    (changing: typeof first) =>
      useMotionSound({ ...changing, playheadAt: () => 0.5, follow: () => () => {} }),
    { initialProps: first },
  );
  /** The channels of each sound that began at the playhead. Others belong to the render. */
  const played = () =>
    (starts.mock.contexts as readonly AudioBufferSourceNode[]).flatMap(({ buffer }, index) =>
      starts.mock.calls[index]![1] === 0.5 ? [buffer!.numberOfChannels] : [],
    );
  return {
    result,
    renders,
    played,
    // Changes are laid over the first props, not the latest ones, so each call has to repeat
    // `playing: true` to keep the piece playing.
    change: (next: Partial<typeof first>) => rerender({ ...first, ...next }),
  };
}

test("a piece is rendered once it plays, and heard from where its picture is", async () => {
  const { result, renders, played, change } = playPiece(hits);
  expect(result.current.has).toBe(true);
  await new Promise((resolve) => {
    setTimeout(resolve, 400);
  });
  // The wait gives a render time to begin, so that its absence means something.
  expect(renders).not.toHaveBeenCalled();
  change({ playing: true });
  await expect.poll(played).toEqual([2]);
  // The same words again are the same sound.
  change({ playing: true, design: normalizeSoundDesign(hits) });
  // Another duration changes the key of the plan and so asks for a second render. The count of two
  // below also shows that the equal design before it asked for none.
  change({ playing: true, design: normalizeSoundDesign({ ...hits, duration: 1.5 }) });
  await expect.poll(played).toEqual([2, 2]);
  expect(renders).toHaveBeenCalledTimes(2);
});

test("a piece waits for its music, and does without when there is none", async () => {
  const { result, played, change } = playPiece(withMusic);
  change({ playing: true });
  // The design names music whose track is still undefined, so there is no plan yet.
  expect(result.current.has).toBe(false);
  change({ playing: true, tracks: { music: null } });
  expect(result.current.has).toBe(true);
  await expect.poll(played).toEqual([2]);
  // The decoded file gives the plan a new key. Its two channels are kept beside the two of the
  // mix, hence a buffer of four.
  change({ playing: true, tracks: { music: file } });
  await expect.poll(played).toEqual([2, 4]);
});

test("the sound follows the volume of the whole app", () => {
  const { result } = playPiece(hits);
  act(() => result.current.setVolume(0));
  expect(result.current).toMatchObject({ volume: 0, muted: true });
  // Volume 0 muted the sound, and any other volume lifts that again. The bare `mute()` that
  // follows therefore toggles from false to true and leaves 0.4 in place.
  act(() => result.current.setVolume(0.4));
  act(() => result.current.mute());
  expect(sharedVolume.read()).toEqual({ volume: 0.4, muted: true });
  act(() => result.current.mute(false));
  expect(result.current).toMatchObject({ volume: 0.4, muted: false });
});

test("the waveforms of a design appear one by one, and are kept", async () => {
  const cues = [
    { id: "early", kind: "whoosh", at: 0.1 },
    { id: "late", kind: "pop", at: 1 },
  ];
  // The bed names no times, so it fills both seconds: 400 peaks at 200 a second.
  const design = normalizeSoundDesign({ duration: 2, cues, bed: { style: "clock" } });
  const first = renderHook(() => useCuePreviews(design));
  expect(first.result.current.ready).toBe(0);
  // Two cues and the bed make three.
  await expect.poll(() => first.result.current.ready).toBe(3);
  const { cues: previews, bed } = first.result.current;
  // From when it is first heard, 200 a second.
  expect([previews.get("early")!.length, previews.get("late")!.length, bed!.length]).toEqual([48, 26, 400]);
  first.unmount();
  // A fresh mount has all three on its first render, so the previews outlive the component that
  // asked for them.
  expect(renderHook(() => useCuePreviews(design)).result.current.ready).toBe(3);
});
