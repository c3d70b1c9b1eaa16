import { draggedPaths } from "~/pages/base/drag-types.ts";
import { mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { createLocalPicture } from "~/pages/files/pictures/local-pictures.ts";

/** A picture that goes with a note. */
export interface NoteImage {
  /** Picked or dropped from this computer. */
  readonly file?: File | undefined;
  /** The id of its local picture. */
  readonly picture?: string | undefined;
  /** Where it lies among the person's files; empty until it is uploaded. */
  readonly path: string;
}

export const plainImageTypes = ["image/png", "image/jpeg", "image/webp"] as const;

export function isPlainImageType(type: string): boolean {
  return (plainImageTypes as readonly string[]).includes(type);
}

export function pastedImage(file: File): NoteImage {
  return { file, picture: createLocalPicture(file), path: "" };
}

/** The picture among what was dropped on a note: from this computer, or else one of the repository's files. */
export function droppedImage(data: DataTransfer, repositoryId: string): NoteImage | undefined {
  const file = [...data.files].find(({ type }) => isPlainImageType(type));
  if (file) return pastedImage(file);
  const path = draggedPaths(data, repositoryId).find((one) => mediaKindOfPath(one) === "image");
  return path === undefined ? undefined : { path };
}
