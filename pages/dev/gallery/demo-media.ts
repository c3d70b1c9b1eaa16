/*
 * Gives the gallery's samples short names for their pictures and clips, resolving each file name
 * to an address once, when the module loads.
 */
import { sampleFileAddress } from "../simulator/sample-addresses.ts";

/**
 * One clip stands behind filmV2Clip, trainClip and previzClip, so changing it here changes all
 * three.
 */
const film = sampleFileAddress("first-look.mp4");

/** Pictures and clips for samples that need some. */
export const demoMedia = {
  filmV1: sampleFileAddress("dusk-still.webp"),
  filmV2: sampleFileAddress("morning-table.webp"),
  filmV2Clip: film,
  train: sampleFileAddress("wide-table.webp"),
  trainClip: film,
  mug: sampleFileAddress("sage-cup.webp"),
  mug1x1: sampleFileAddress("bowls-from-above.webp"),
  mug4x5: sampleFileAddress("terracotta-vase.webp"),
  mug9x16: sampleFileAddress("cup-close.webp"),
  teaser: sampleFileAddress("blue-stack.webp"),
  flyin: sampleFileAddress("two-cups.webp"),
  previz: sampleFileAddress("wide-table.webp"),
  previzClip: film,
} as const;

/**
 * Reads its posters from demoMedia while the module loads, so it has to stay below that constant.
 */
export const demoVersions = [
  { value: "1", label: "First cut", poster: demoMedia.filmV1, when: "8 min ago" },
  { value: "2", label: "Bigger cube, plainer end", poster: demoMedia.filmV2, when: "now" },
] as const;

/** For samples in which pressing is nothing but seen. */
export function doNothing(): void {}
