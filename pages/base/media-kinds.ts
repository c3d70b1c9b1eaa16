import { patternOf } from "./file-types.ts";

const imagePattern = patternOf("picture");
const videoPattern = patternOf("film");
const soundPattern = patternOf("made", "audio/");
/** A motion piece is a page in a folder of its own. */
const motionPattern = /(?:^|\/)motion\/[^/]+\/index\.html$/i;

export function mediaKindOfPath(path: string): "image" | "video" | "file" {
  if (imagePattern.test(path)) return "image";
  return isVideoPath(path) || isMotionPath(path) ? "video" : "file";
}

export function isMotionPath(path: string): boolean {
  return motionPattern.test(path);
}

export function isVideoPath(path: string): boolean {
  return videoPattern.test(path);
}

export function isSoundPath(path: string): boolean {
  return soundPattern.test(path);
}

/** One that others made is only drawn apart from the app (`drawings`), or as the service’s picture of it. */
export function isSvgPath(path: string): boolean {
  return /\.svg$/i.test(path);
}

export function isModelPath(path: string): boolean {
  return /\.glb$/i.test(path);
}

/** Something that a task made and that shows by itself what it is. */
export function isPicturedPath(path: string): boolean {
  return mediaPathPattern.test(path) && (mediaKindOfPath(path) !== "file" || isModelPath(path));
}

/** Pictures, films, sounds and models: what a task makes for the person to look at. */
export const mediaPathPattern = patternOf("made");

/** The films among them. */
export const madeFilmPattern = patternOf("made", "video/");

/** What the file view can open. */
export const previewableFilePattern = patternOf("opened");
