import { createListeners } from "~/pages/base/listeners.ts";

/** How loud all media of the app play. */
interface Volume {
  /** From 0 to 1. */
  readonly volume: number;
  readonly muted: boolean;
}

/** What a sound that was drawn down to nothing comes back to. */
const audibleVolume = 0.5;

let current: Volume = { volume: 1, muted: false };
const listeners = createListeners();

export const sharedVolume = {
  read: (): Volume => current,
  watch: listeners.add,
  set: (change: Partial<Volume>): void => {
    const { volume, muted } = { ...current, ...change };
    current = { volume: muted ? volume : volume || audibleVolume, muted };
    listeners.tell();
  },
};

let playing: { readonly pause: () => void } | undefined;

/** Only one medium plays with sound: the one before is paused. Gives what ends the claim. */
export function claimPlayback(pause: () => void): () => void {
  const claim = { pause };
  const before = playing;
  playing = claim;
  before?.pause();
  return () => {
    if (playing === claim) playing = undefined;
  };
}
