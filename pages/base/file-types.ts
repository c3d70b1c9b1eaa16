/** What the app does with files of a kind. The sets differ on purpose, so each stands for itself. */
type Use =
  /** Shown as a picture, or as a film. */
  | "picture"
  | "film"
  /** What a task makes for the person to look at or to hear. */
  | "made"
  /** Where a message names one, it opens. */
  | "opened"
  /** Texts that people may change in place. */
  | "edited"
  /** The service makes small pictures of them. */
  | "pictured"
  /** Others can be looked for that are like them. */
  | "compared"
  /** The Finder can show these alone: all images, or all videos. */
  | "filtered"
  /** Pages that the agent makes may hold them. */
  | "paged";

/** By extension: the media type, which is empty where nobody asks for one, and the uses. */
const files: Readonly<Record<string, readonly [type: string, ...uses: Use[]]>> = {
  png: ["image/png", "picture", "made", "opened", "pictured", "compared", "filtered", "paged"],
  jpg: ["image/jpeg", "picture", "made", "opened", "pictured", "compared", "filtered", "paged"],
  jpeg: ["image/jpeg", "picture", "made", "opened", "pictured", "compared", "filtered", "paged"],
  webp: ["image/webp", "picture", "made", "opened", "pictured", "compared", "filtered", "paged"],
  gif: ["image/gif", "picture", "made", "opened", "pictured", "compared", "filtered", "paged"],
  avif: ["image/avif", "picture", "made", "opened", "pictured", "compared", "filtered"],
  heic: ["image/heic", "picture", "pictured"],
  heif: ["image/heif", "pictured"],
  tif: ["image/tiff", "picture", "pictured"],
  tiff: ["image/tiff", "picture", "pictured"],
  bmp: ["image/bmp", "picture", "pictured"],
  svg: ["image/svg+xml", "picture", "opened", "pictured", "filtered", "paged"],
  psd: ["", "pictured"],
  exr: ["", "pictured"],
  mp4: ["video/mp4", "film", "made", "opened", "pictured", "compared", "filtered", "paged"],
  mov: ["video/quicktime", "film", "made", "opened", "pictured", "compared", "filtered", "paged"],
  webm: ["video/webm", "film", "made", "opened", "pictured", "compared", "filtered", "paged"],
  m4v: ["video/x-m4v", "film", "made", "pictured"],
  mkv: ["video/x-matroska", "film", "pictured"],
  avi: ["video/x-msvideo"],
  mp3: ["audio/mpeg", "made", "opened"],
  m4a: ["audio/mp4", "made", "opened"],
  wav: ["audio/wav", "made", "opened"],
  aac: ["audio/aac"],
  flac: ["audio/flac"],
  ogg: ["audio/ogg"],
  pdf: ["application/pdf", "opened", "pictured"],
  zip: ["application/zip", "opened"],
  glb: ["model/gltf-binary", "made"],
  gltf: ["model/gltf+json"],
  obj: ["model/obj"],
  usdz: ["model/vnd.usdz+zip"],
  woff2: ["font/woff2", "paged"],
  woff: ["font/woff", "paged"],
  ttf: ["font/ttf", "paged"],
  otf: ["font/otf", "paged"],
  txt: ["text/plain", "opened", "edited", "paged"],
  md: ["text/markdown", "opened", "edited", "paged"],
  html: ["text/html", "opened", "edited", "paged"],
  htm: ["text/html"],
  csv: ["text/csv", "opened", "edited", "paged"],
  json: ["application/json", "opened", "edited", "paged"],
  yaml: ["", "opened", "edited"],
  yml: ["", "opened", "edited"],
  toml: ["", "opened", "edited"],
  css: ["", "opened", "edited"],
  js: ["", "opened", "edited"],
  ts: ["", "opened", "edited"],
  tsx: ["", "opened", "edited"],
  py: ["", "opened", "edited"],
  go: ["", "opened", "edited"],
  rs: ["", "opened", "edited"],
  sh: ["", "opened", "edited"],
  srt: ["", "opened", "edited"],
  vtt: ["", "opened", "edited"],
};

/** The type that a file's extension stands for; the empty text for one that isn't known. */
export function mimeTypeFromName(name: string): string {
  const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  return Object.hasOwn(files, extension) ? files[extension]![0] : "";
}

/** Fits the names of all files of one use, or of those among them whose type begins so. */
export function patternOf(use: Use, type = ""): RegExp {
  const extensions = Object.entries(files)
    .filter(([, [own, ...uses]]) => own.startsWith(type) && uses.includes(use))
    .map(([extension]) => extension);
  return new RegExp(`\\.(?:${extensions.join("|")})$`, "i");
}
