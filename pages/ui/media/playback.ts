/** How loud all media of the app play. */
interface Volume {
  /** From 0 to 1. */
  readonly volume: number;
  readonly muted: boolean;
}

let current: Volume = { volume: 1, muted: false };
const listeners = new Set<() => void>();

export const sharedVolume = {
  read: (): Volume => current,
  watch: (listener: () => void): (() => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  set: (change: Partial<Volume>): void => {
    current = { ...current, ...change };
    for (const listener of listeners) listener();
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
