import { useState } from "react";
import { type ViewerBackground, viewerGuides } from "./viewer-guides.ts";

/** How a person wants to see pictures. */
export interface PictureLook {
  /** Quarter turns to the right, from 0 to 3. */
  readonly turns: number;
  /** A guide's key, or "off". */
  readonly guide: string;
  readonly background: ViewerBackground;
}

const plainLook: PictureLook = { turns: 0, guide: "off", background: "none" };

export function usePictureLook() {
  const [look, setLook] = useState(plainLook);
  const change = (next: Partial<PictureLook>): void => setLook((before) => ({ ...before, ...next }));
  return [look, change] as const;
}

export function guideOf(key: string) {
  return Object.values(viewerGuides)
    .flatMap((group) => Object.entries(group))
    .find(([own]) => own === key)?.[1];
}
