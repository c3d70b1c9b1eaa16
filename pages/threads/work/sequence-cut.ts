/** What a video is in a sequence that a task cuts together. */
interface SequenceCut {
  /** Holds the whole sequence: empty, or with a slash at its end. */
  readonly folder: string;
  readonly role: "previz" | "final" | "part";
  /** The part's name; empty for a whole cut. */
  readonly part: string;
}

const cutPattern = /^(.*\/)?(?:(previz\/previz)|final\/v\d+\/([^/]+))\.(?:mp4|m4v|mov|webm)$/i;

/** Sequences have fixed places: a first cut in "previz", and numbered versions with their parts in "final". */
export function sequenceCutOf(path: string): SequenceCut | undefined {
  const found = cutPattern.exec(path);
  if (!found) return undefined;
  const [, folder = "", previz, name = ""] = found;
  if (previz) return { folder, role: "previz", part: "" };
  return name.toLowerCase() === "sequence"
    ? { folder, role: "final", part: "" }
    : { folder, role: "part", part: name };
}
