/** Gives a media element its source. What comes back takes it away, which ends the loading and frees the decoder. */
export function attachMediaSource(media: HTMLMediaElement, url: string): () => void {
  media.src = url;
  return () => {
    media.removeAttribute("src");
    media.load();
  };
}
