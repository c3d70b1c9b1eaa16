import type { SceneKit } from "./scene/scene-kit.ts";

interface PageFiles {
  readonly fileBytes: (path: string) => Promise<ArrayBuffer>;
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
