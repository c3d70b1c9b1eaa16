import type * as THREE from "three";
import type { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";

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

/** What the kits use of the object through which a page reaches the app. */
export interface PageBridge {
  readonly fonts: () => Promise<void>;
  readonly signal: (method: string, params: object) => void;
  readonly onHost: (method: string, handler: (params: unknown) => void) => void;
  scene?: SceneKit;
}

declare global {
  interface Window {
    readonly zumo: PageBridge;
  }
}

/** Reads files of the page's own folder. A motion piece has no reader. */
export function pageFiles(): PageFiles {
  return (window.zumo as unknown as Readonly<Record<symbol, PageFiles>>)[Symbol.for("zumo.files")]!;
}
