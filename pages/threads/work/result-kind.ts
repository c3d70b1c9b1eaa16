import { isModelPath, isSoundPath, madeFilmPattern } from "~/pages/base/media-kinds.ts";
import { AudioIcon, ImageIcon, ImagesIcon, ModelIcon, ResultsIcon, VideoIcon } from "~/pages/ui/icons.tsx";
import type { WorkItem } from "./work-items.ts";

export type ResultKind = "model" | "video" | "audio" | "image";

/** What a result is, by its name. */
export function resultKind(name: string): ResultKind {
  if (isModelPath(name)) return "model";
  if (madeFilmPattern.test(name)) return "video";
  return isSoundPath(name) ? "audio" : "image";
}

/** A draft is a picture, whatever it is a draft of. */
export function shownKind({ kind, name }: Pick<WorkItem, "kind" | "name">): ResultKind {
  return kind === "draft" ? "image" : resultKind(name);
}

/** What a result is, in words. */
export const kindWords = { model: "3D model", video: "video", audio: "audio", image: "image" } as const;

export const kindIcons = { model: ModelIcon, video: VideoIcon, audio: AudioIcon, image: ImageIcon } as const;

/** What all that a task made is, in one icon. */
export function resultsKind(
  results: readonly Pick<WorkItem, "kind" | "name" | "path">[],
): keyof typeof resultsKindIcons {
  const finals = results.filter(({ kind }) => kind !== "draft");
  const [kind, ...others] = new Set(finals.map(({ name }) => resultKind(name)));
  if (!kind || others.length > 0) return "mixed";
  const isMany = kind === "image" && new Set(finals.map(({ path }) => path)).size > 1;
  return isMany ? "images" : kind;
}

export const resultsKindIcons = { ...kindIcons, images: ImagesIcon, mixed: ResultsIcon } as const;
