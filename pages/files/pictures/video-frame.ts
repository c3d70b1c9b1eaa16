import { encodePictureWebp, type EncodedPicture } from "./encode-picture.ts";

const frameSeconds = 0.001;
const loadTimeoutMs = 10_000;

/** The first picture of a video. */
export async function grabVideoFrame(file: File): Promise<EncodedPicture | undefined> {
  const url = URL.createObjectURL(file);
  const video = document.createElement("video");
  Object.assign(video, { muted: true, playsInline: true, preload: "auto" });
  try {
    await new Promise<void>((resolve, reject) => {
      const fail = (): void => reject(new Error("The video has no picture that can be shown."));
      const timer = setTimeout(fail, loadTimeoutMs);
      video.addEventListener("error", fail);
      video.addEventListener("loadeddata", () => (video.currentTime = frameSeconds));
      video.addEventListener("seeked", () => {
        clearTimeout(timer);
        resolve();
      });
      video.src = url;
    });
    return await encodePictureWebp(video, video.videoWidth, video.videoHeight);
  } finally {
    // Only a new load lets go of the decoder.
    video.removeAttribute("src");
    video.load();
    URL.revokeObjectURL(url);
  }
}
