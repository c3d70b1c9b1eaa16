import { useEffect, useState } from "react";

interface VideoMetadata {
  readonly url: string;
  /** 0 when unknown. */
  readonly seconds: number;
  readonly width: number;
  readonly height: number;
}

/** How long and how large a video is, read from its beginning. */
export function useVideoMetadata(url: string): VideoMetadata | undefined {
  const [known, setKnown] = useState<VideoMetadata>();
  useEffect(() => {
    if (!url) return undefined;
    const video = document.createElement("video");
    const end = new AbortController();
    const read = (): void => {
      const { duration, videoWidth: width, videoHeight: height } = video;
      setKnown({ url, seconds: Number.isFinite(duration) ? duration : 0, width, height });
    };
    video.addEventListener("loadedmetadata", read, { signal: end.signal });
    Object.assign(video, { muted: true, preload: "metadata", src: url });
    return () => {
      end.abort();
      // Only a new load lets go of the decoder.
      video.removeAttribute("src");
      video.load();
    };
  }, [url]);
  return known?.url === url ? known : undefined;
}
