/**
 * A page talks to the app through its port alone. One that posts to the app's window is after something else, and
 * enough of its messages would freeze the app. Calls the function for the first of them. Gives what ends this.
 */
export function hearPosts(frame: HTMLIFrameElement, onPost: () => void): () => void {
  const hear = ({ source }: MessageEvent): void => {
    // Of another origin's window, no more can be read than where it stands.
    if (source && "parent" in source && source.parent === frame.contentWindow) onPost();
  };
  window.addEventListener("message", hear, { capture: true });
  return () => window.removeEventListener("message", hear, { capture: true });
}
