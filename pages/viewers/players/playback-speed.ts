export const playbackRates = [0.5, 1, 1.5, 2] as const;

/** How far one step forward or back goes, in seconds. */
export const frameStep = 1 / 30;

/** The default changes too, so that the speed outlasts a reload of the source. */
export function setPlaybackRate(media: HTMLMediaElement, rate: number): void {
  media.defaultPlaybackRate = rate;
  media.playbackRate = rate;
}
