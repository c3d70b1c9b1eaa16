import type * as Media from "mediabunny";
import type * as THREE from "three";
import type { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import type { PageReadResult } from "./messages.ts";

/** The 3D engine, as the scene kit brings it into a page. */
export interface SceneKit {
  /** Loads a ".glb" or ".gltf" file. Files that it names are looked for in the page's folder. */
  readonly parse: (file: ArrayBuffer) => Promise<{ readonly scene: THREE.Group }>;
  readonly THREE: typeof THREE;
  readonly RoomEnvironment: typeof RoomEnvironment;
}

interface PageFiles {
  readonly fileBytes: (path: string) => Promise<ArrayBuffer>;
  /** An address that the page may show; null for a file that can't be read. */
  readonly fileURL: (path: string) => Promise<string | null>;
}

/** Where the reader of the page's files stands on the bridge. */
export const pageFilesKey = Symbol.for("zumo.files");

/** What the kits use of the object through which a page reaches the app. */
interface PageBridge {
  readonly read: (path: string) => Promise<PageReadResult>;
  readonly fonts: () => Promise<void>;
  readonly signal: (method: string, params: object) => void;
  readonly onHost: (method: string, handler: (params: unknown) => void) => void;
  scene?: SceneKit;
  /** Reads and writes video and sound, in a motion piece. */
  media?: typeof Media;
  /** A motion piece has no reader. */
  [pageFilesKey]?: PageFiles;
}

declare global {
  interface Window {
    readonly zumo: PageBridge;
  }
}

/** Reads files of the page's own folder. */
export function pageFiles(): PageFiles {
  return window.zumo[pageFilesKey]!;
}
