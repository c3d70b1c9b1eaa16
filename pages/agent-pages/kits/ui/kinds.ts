import type { IconName } from "./icons.ts";

/** What the kinds of things that a page shows are called. */
export const kindNames: Readonly<Record<string, string>> = {
  image: "Image",
  video: "Video",
  motion: "Motion",
  scene: "Previz",
  scene3d: "3D",
  doc: "Doc",
  audio: "Audio",
  ui: "Page",
  set: "Set",
};

export const kindIcons: Readonly<Record<string, IconName>> = {
  image: "image",
  video: "video",
  motion: "motion",
  scene: "scene",
  scene3d: "scene",
  doc: "doc",
  audio: "audio",
  ui: "ui",
  set: "set",
};
