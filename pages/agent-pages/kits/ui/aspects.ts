import { styles } from "./elements.ts";

/** The shapes that the style sheet knows by name. */
const named = new Set(["1:1", "4:3", "3:4", "4:5", "16:9", "9:16"]);

/** Width by height of "16:9" or "16 / 9"; nothing for any other text. */
export function aspectNumber(aspect: string): number | undefined {
  const [, width, height] = /^\s*([\d.]+)\s*[:/]\s*([\d.]+)\s*$/.exec(aspect) ?? [];
  const ratio = Number(width) / Number(height);
  return Number.isFinite(ratio) && ratio > 0 ? ratio : undefined;
}

/** The inline style of a tile whose shape the style sheet doesn't know. */
export function aspectStyle(aspect: string): string | undefined {
  const ratio = named.has(aspect) ? undefined : aspectNumber(aspect);
  if (ratio === undefined) return undefined;
  return styles({ "aspect-ratio": aspect.replace(":", " / "), "--arn": ratio.toFixed(4) });
}
