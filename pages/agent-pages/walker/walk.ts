/** What the figure does: it tells how far the agent is. */
export type WalkMode = "walk" | "stroll" | "wait" | "look" | "done";

export interface Walk {
  readonly x: number;
  readonly face: 1 | -1;
  /** The legs: standing, or one of four steps. */
  readonly step: number;
  /** In pixels, all together. */
  readonly walked: number;
  /** Where it is going; nothing when it has no aim. */
  readonly goal: number | undefined;
  readonly turnedAt: number;
}

interface Moment {
  readonly mode: WalkMode;
  /** In milliseconds. */
  readonly now: number;
  /** Since the last moment, in seconds. */
  readonly seconds: number;
  readonly width: number;
  /** The page has just become longer. */
  readonly grew: boolean;
}

const margin = 8;
const speed = 40;
const stepLength = 3;
const strollMs = 5200;
const looksBackMs = [3400, 4300] as const;
const betweenTurnsMs = 2500;

export function startWalk(width: number): Walk {
  const x = Math.max(margin, width * 0.3);
  return { x, face: 1, step: 0, walked: 0, goal: undefined, turnedAt: -Infinity };
}

/** One moment later. */
export function goOn(walk: Walk, moment: Moment): Walk {
  const { now, seconds, width, grew, mode } = moment;
  const farMargin = Math.max(margin, width - margin);
  const turns = mode === "walk" && grew && now - walk.turnedAt >= betweenTurnsMs;
  const wanted = goalOf(walk, moment, turns, farMargin);
  const goal = Math.min(Math.max(wanted, margin), farMargin);
  const way = goal - walk.x;
  const turnedAt = turns ? now : walk.turnedAt;
  if (Math.abs(way) <= 0.5) {
    const face = mode === "stroll" ? strollingFace(now) : walk.face;
    return { ...walk, x: goal, face, step: 0, goal: undefined, turnedAt };
  }
  const distance = Math.min(Math.abs(way), speed * seconds);
  const face = way > 0 ? 1 : -1;
  const walked = walk.walked + distance;
  const step = (Math.floor(walked / stepLength) % 4) + 1;
  return { x: walk.x + face * distance, face, step, walked, goal, turnedAt };
}

/** Who strolls looks back for a moment before going on. */
function strollingFace(now: number): 1 | -1 {
  const since = now % strollMs;
  return since >= looksBackMs[0] && since < looksBackMs[1] ? -1 : 1;
}

/** What somebody does who has to wait: turns around, or goes a few steps and stays there. */
export function fidget(walk: Walk, width: number, steps: number): Walk {
  if (steps === 0) return { ...walk, face: walk.face === 1 ? -1 : 1 };
  const goal = walk.x + steps;
  const hasRoom = goal >= margin && goal <= width - margin;
  return { ...walk, goal: hasRoom ? goal : walk.x - steps };
}

function goalOf({ x, face, goal }: Walk, { mode, now, width }: Moment, turns: boolean, far: number): number {
  switch (mode) {
    case "walk":
      // A page that grows sends it to the side that is further away.
      if (turns) return x > width / 2 ? margin : far;
      return goal ?? (face === 1 && x < far - 1 ? far : x > margin + 1 ? margin : far);
    case "stroll":
      return width * (Math.floor(now / strollMs) % 2 === 0 ? 0.3 : 0.68);
    case "wait":
    case "look":
      return goal ?? x;
    case "done":
      return x;
    default:
      return mode satisfies never;
  }
}
