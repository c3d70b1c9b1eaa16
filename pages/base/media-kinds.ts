const imagePattern = /\.(?:png|jpe?g|webp|gif|avif|heic|svg|tiff?|bmp)$/i;
const videoPattern = /\.(?:mp4|m4v|mov|webm|mkv)$/i;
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
  return /\.(?:mp3|m4a|wav)$/i.test(path);
}

export function isModelPath(path: string): boolean {
  return /\.glb$/i.test(path);
}

/** Something that a task made and that shows by itself what it is. */
export function isPicturedPath(path: string): boolean {
  return mediaPathPattern.test(path) && (mediaKindOfPath(path) !== "file" || isModelPath(path));
}

/** Pictures, films, sounds and models: what a task makes for the person to look at. */
export const mediaPathPattern = /\.(?:png|jpe?g|webp|gif|avif|glb|mp4|m4v|mov|webm|mp3|m4a|wav)$/i;

/** What the file view can open. */
export const previewableFilePattern =
  /\.(?:md|txt|json|csv|ya?ml|toml|html|css|js|tsx?|py|go|rs|sh|srt|vtt|png|jpe?g|webp|gif|svg|avif|mp4|mov|webm|mp3|m4a|wav|pdf|zip)$/i;
