import type { ModelFile } from "../model3d/use-model-file.ts";
import type { MediaChapter } from "../players/chapters.ts";
import type { SoundReference } from "../players/use-sound-peaks.ts";

interface MediaBase {
  /** What it shows or plays: another source of the same item takes its place without a jump. */
  readonly item: string;
  readonly src: string;
  readonly alt: string;
  /** It can't be shown; the caller says so in its own words. */
  readonly onError: () => void;
}

export interface ViewerImage extends MediaBase {
  readonly kind: "image";
  /** In pixels, as far as they are known beforehand. */
  readonly width?: number | undefined;
  readonly height?: number | undefined;
  /** Pictures to show until the real one is there, from the worst to the best. */
  readonly standIns: readonly string[];
  /** The picture itself is there. */
  readonly onLoad?: (() => void) | undefined;
}

interface ViewerVideo extends MediaBase {
  readonly kind: "video";
  readonly poster?: string | undefined;
  readonly chapters?: readonly MediaChapter[];
}

interface ViewerSound extends MediaBase {
  readonly kind: "sound";
  readonly sound: SoundReference;
}

export type PlayedMedia = ViewerVideo | ViewerSound;

interface ViewerModel {
  readonly kind: "model";
  readonly model: ModelFile;
}

export type ViewerMedia = ViewerImage | PlayedMedia | ViewerModel;
