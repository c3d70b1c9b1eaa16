import { chapterIndexAt } from "~/pages/viewers/players/chapters.ts";
import { posterMoment } from "../data/storyboard.ts";
import type { PieceFacts, Scene } from "./piece-signals.ts";

/** The moment that a piece shows before anybody has played it. */
export function posterSeconds({ scenes, duration }: Pick<PieceFacts, "scenes" | "duration">): number {
  return Math.min(posterMoment(scenes[0]?.end ?? duration), duration);
}

/** Where a moment has gone in the next version: as far into its scene as before. Without that scene it stays. */
export function keptMoment(before: readonly Scene[], after: readonly Scene[], seconds: number): number {
  const scene = before.find(({ start, end }) => start <= seconds && seconds < end);
  const same = scene && after.find(({ seg }) => seg === scene.seg);
  if (!same) return seconds;
  return same.start + ((seconds - scene.start) / (scene.end - scene.start)) * (same.end - same.start);
}

/** "2 Three glazes": the scene at a moment. */
export function sceneLabelAt(scenes: readonly Scene[], seconds: number): string {
  const index = chapterIndexAt(scenes, seconds);
  const scene = scenes[index];
  return scene ? `${index + 1} ${scene.title}` : "";
}
