import type { Object3D } from "three";
import { Bot } from "./bot.ts";
import { at, group } from "./props.ts";
import { botFoot } from "./set.ts";

export const colors = {
  zumo: "#f1eee8",
  graphite: "#3f4044",
  sage: "#9dbb8f",
  coral: "#f08a78",
  sky: "#7fbfe0",
  lilac: "#b9a0e0",
} as const;

interface Pose {
  readonly x?: number;
  readonly z?: number;
  readonly turn?: number;
  readonly scale?: number;
  /** How far each arm is raised forwards; the right one of those seen in the picture comes second. */
  readonly arms?: readonly [number, number];
  /** A moment of the bot's own loop: it tells where it looks. */
  readonly moment?: number;
}

/** A bot that stands on the floor. */
export function bot(
  name: keyof typeof colors,
  { x = 0, z = 0, turn = 0, scale = 0.8, arms = [0.1, 0.1], moment = 0 }: Pose,
): Object3D {
  const one = new Bot(colors[name]);
  one.pose(moment);
  one.figure.rotation.y = 0;
  one.raise("left", arms[0]);
  one.raise("right", arms[1]);
  return at(group(at(one.figure, { y: botFoot })), { x, z, turn, scale });
}
