/** The small picture of a mentioned file; a frame is one cell of a sheet of frames. */
export type MentionPictureInfo =
  | { readonly kind: "image"; readonly url: string }
  | { readonly kind: "video"; readonly url: string }
  | { readonly kind: "frame"; readonly url: string; readonly rows: number; readonly aspect: number };

/** Where a video's still is taken: its very first frame is often black. */
export const stillMoment = "#t=0.1";

export function mentionPictureElement(picture: MentionPictureInfo): HTMLElement {
  switch (picture.kind) {
    case "video": {
      const video = document.createElement("video");
      video.src = picture.url + stillMoment;
      video.muted = true;
      video.playsInline = true;
      video.preload = "metadata";
      return video;
    }
    case "image":
      return imageElement(picture.url);
    case "frame": {
      const frame = document.createElement("span");
      frame.className = "work-frame";
      frame.style.setProperty("--rows", String(picture.rows));
      frame.style.setProperty("--aspect", String(picture.aspect));
      frame.append(imageElement(picture.url));
      return frame;
    }
    default:
      return picture satisfies never;
  }
}

function imageElement(url: string): HTMLElement {
  const image = document.createElement("img");
  image.src = url;
  image.alt = "";
  return image;
}
