const imagePattern = /\.(?:png|jpe?g|webp|gif|avif|heic|svg|tiff?|bmp)$/i;
const videoPattern = /\.(?:mp4|m4v|mov|webm|mkv)$/i;
/** A motion piece is a page in a folder of its own. */
const motionPattern = /(?:^|\/)motion\/[^/]+\/index\.html$/i;

export function mediaKindOfPath(path: string): "image" | "video" | "file" {
  if (imagePattern.test(path)) return "image";
  return isVideoPath(path) || motionPattern.test(path) ? "video" : "file";
}

export function isVideoPath(path: string): boolean {
  return videoPattern.test(path);
}
