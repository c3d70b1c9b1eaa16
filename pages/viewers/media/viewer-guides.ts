/** Lines over a picture, as fractions of its frame. */
interface ViewerGuide {
  readonly name: string;
  /** The frame's width by its height; the picture's own when there is none. */
  readonly ratio?: number;
  readonly x?: readonly number[];
  readonly y?: readonly number[];
}

const thirds = [1 / 3, 2 / 3];

export const viewerGuides = {
  Composition: {
    thirds: { name: "Thirds", x: thirds, y: thirds },
    center: { name: "Center", x: [0.5], y: [0.5] },
  },
  "Aspect ratio": {
    "1:1": { name: "1:1", ratio: 1 },
    "4:5": { name: "4:5", ratio: 4 / 5 },
    "2:3": { name: "2:3", ratio: 2 / 3 },
    "9:16": { name: "9:16", ratio: 9 / 16 },
    "16:9": { name: "16:9", ratio: 16 / 9 },
    "3:2": { name: "3:2", ratio: 3 / 2 },
    "4:3": { name: "4:3", ratio: 4 / 3 },
    "2.39:1": { name: "2.39:1", ratio: 2.39 },
  },
  Social: {
    reels: { name: "Instagram Reels", ratio: 9 / 16, x: [0.06, 0.94], y: [0.14, 0.65] },
    story: { name: "Instagram Story", ratio: 9 / 16, x: [0.06, 0.94], y: [0.14, 0.86] },
    tiktok: { name: "TikTok", ratio: 9 / 16, x: [0.04, 0.88], y: [0.08, 0.8] },
    shorts: { name: "YouTube Shorts", ratio: 9 / 16, x: [0.04, 0.85], y: [0.12, 0.78] },
  },
} as const satisfies Readonly<Record<string, Readonly<Record<string, ViewerGuide>>>>;

export const viewerBackgrounds = {
  none: "Default",
  checker: "Checkerboard",
  white: "White",
  black: "Black",
} as const;

export type ViewerBackground = keyof typeof viewerBackgrounds;

/** The guide's lines as fractions of the whole picture. Where its frame is smaller, the frame's edges are lines. */
export function guideLines(
  { ratio, x = [], y = [] }: ViewerGuide,
  aspect: number,
): { readonly x: readonly number[]; readonly y: readonly number[] } {
  const frame = ratio ?? aspect;
  return { x: linesIn(x, Math.min(1, frame / aspect)), y: linesIn(y, Math.min(1, aspect / frame)) };
}

function linesIn(lines: readonly number[], share: number): readonly number[] {
  const all = share < 0.999 ? [0, 1, ...lines] : lines;
  return all.map((line) => (1 - share) / 2 + line * share);
}
