import { withoutPiledMarks } from "~/pages/base/piled-marks.ts";

/** Ends between two words where there are any. */
const piece = /.{1,1000}(?:\s|$)|.{1,1000}/gsu;

/**
 * What others wrote, in pieces that look like one text. Each becomes a text node of its own. Within a node, signs that
 * take their shape or place from their neighbours, as brackets do in the app's font, are all shaped again for each line.
 */
export function drawnText(text: string): string | readonly string[] {
  const drawable = withoutPiledMarks(text);
  return drawable.length > 1000 ? drawable.match(piece)! : drawable;
}
