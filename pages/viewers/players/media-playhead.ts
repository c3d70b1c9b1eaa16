/** Where a player is, in seconds, without a render for each moment. */
export interface Playhead {
  readonly at: () => number;
  readonly follow: (listener: (seconds: number) => void) => () => void;
}

/** Follows a media element frame by frame while it plays, and wherever it is sent. */
export function mediaPlayhead(media: HTMLVideoElement): Playhead {
  return {
    at: () => media.currentTime,
    follow(listener) {
      let cancel: (() => void) | undefined;
      const tell = (): void => listener(media.currentTime);
      const next = (): void => {
        cancel = onNextFrame(media, (seconds) => {
          next();
          listener(seconds);
        });
      };
      const start = (): void => {
        cancel?.();
        next();
      };
      const stop = (): void => {
        cancel?.();
        cancel = undefined;
        tell();
      };
      const listeners = { playing: start, pause: stop, seeking: tell, seeked: tell };
      for (const [type, one] of Object.entries(listeners)) media.addEventListener(type, one);
      if (!media.paused) start();
      return () => {
        cancel?.();
        for (const [type, one] of Object.entries(listeners)) media.removeEventListener(type, one);
      };
    },
  };
}

/** A video tells each frame it shows; a sound has none, so the page's own frames count. */
function onNextFrame(media: HTMLVideoElement, callback: (seconds: number) => void): () => void {
  if (media.videoWidth > 0) {
    const frame = media.requestVideoFrameCallback((_now, { mediaTime }) => callback(mediaTime));
    return () => media.cancelVideoFrameCallback(frame);
  }
  const frame = requestAnimationFrame(() => callback(media.currentTime));
  return () => cancelAnimationFrame(frame);
}
