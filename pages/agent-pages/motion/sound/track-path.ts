const longestPath = 512;

/** The path of a sound file below the piece's folder; nothing when it could lead out of it, or isn't a sound. */
export function checkTrackPath(value: unknown): string | undefined {
  if (typeof value !== "string" || value.length > longestPath || !/\.(?:mp3|m4a|wav)$/i.test(value))
    return undefined;
  const segments = value.replace(/^\.\//, "").split("/");
  return segments.every(isPlainName) ? segments.join("/") : undefined;
}

/** The path from the top of the files, for one that an agent wrote from there or from the piece's folder. */
export function joinPieceFolder(folder: string, path: string): string {
  return folder === "" || path.startsWith(`${folder}/`) ? path : `${folder}/${path}`;
}

function isPlainName(segment: string): boolean {
  // oxlint-disable-next-line no-control-regex
  return segment !== "" && segment !== "." && segment !== ".." && !/[\\:\u0000-\u001F]/.test(segment);
}
