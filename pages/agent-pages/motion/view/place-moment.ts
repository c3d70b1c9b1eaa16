import { formatNoteTime } from "~/pages/ui/format.ts";
import type { MomentPlacement } from "../data/notes-document.ts";
import type { Scene } from "./piece-signals.ts";

const sameMoment = 0.05;

/** A moment at which something is to be added. */
export interface Moment {
  readonly seconds: number;
  readonly mode: MomentPlacement["mode"];
  /** Within the scene, not before or after it. */
  readonly exact: boolean;
}

/** Where something new goes that is wanted at a moment: over a scene, between two, or at the end. */
export function placeMoment(
  scenes: readonly Scene[],
  duration: number,
  { seconds, mode, exact }: Moment,
): MomentPlacement {
  const atEnd = (at: number): MomentPlacement => ({ mode, at, past: true, where: "At the end" });
  if (scenes.length === 0 || seconds >= duration - sameMoment) return atEnd(Math.min(seconds, duration));
  const scene = scenes.find(({ start, end }) => start <= seconds && seconds < end) ?? scenes[0]!;
  if (mode === "overlay")
    return { mode, at: seconds, where: `Over ${scene.title} from ${formatNoteTime(seconds)}` };
  if (exact && seconds > scene.start + sameMoment)
    return { mode, at: seconds, exact: true, where: `Inside ${scene.title} at ${formatNoteTime(seconds)}` };
  const distance = ({ start }: Scene): number => Math.abs(start - seconds);
  const nearest = scenes.reduce((best, one) => (distance(one) < distance(best) ? one : best));
  if (duration - seconds < distance(nearest)) return atEnd(duration);
  const previous = scenes[scenes.indexOf(nearest) - 1];
  const where = previous ? `Between ${previous.title} and ${nearest.title}` : `Before ${nearest.title}`;
  return { mode, at: nearest.start, where };
}

/** Reads "1:05.5" and "65.5"; nothing for anything else. */
export function parseNoteTime(text: string): number | undefined {
  const [, minutes, seconds] = /^\s*(?:(\d+):(?=\d{1,2}(?:\.|\s*$)))?(\d+(?:\.\d*)?)\s*$/.exec(text) ?? [];
  return seconds === undefined ? undefined : Number(minutes ?? 0) * 60 + Number(seconds);
}
