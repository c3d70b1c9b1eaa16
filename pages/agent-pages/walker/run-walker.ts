import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import type { PageEdge } from "./page-edge.ts";
import { fidget, goOn, startWalk, type WalkMode } from "./walk.ts";
import { drawWalker } from "./walker-sprite.ts";

export interface RunningWalker {
  readonly show: (mode: WalkMode) => void;
  readonly stop: () => void;
}

const longestStep = 0.05;
const stiffness = 90;
const damping = 19;
const fastest = 140;

const edgeGap = 30;
const floorGap = 8;
const veilHeight = 14;

const dotEvery = 12;
const dotSize = 2.5;
const glowMs = 1600;
const returnMs = 600;
const fadeWidth = 48;
const restLight = 0.14;
const leadLength = 8;

const restMs = [2500, 5000] as const;
const blinkMs = 140;
const wander = [16, 40] as const;

const hopMs = 520;
const hopHeight = 4;

/** Draws the end of a page as it moves down, and who walks along it. Asks for frames only while something moves. */
export function runWalker(canvas: HTMLCanvasElement, edge: PageEdge): RunningWalker {
  const context = canvas.getContext("2d")!;
  const steppedAt = new Map<number, number>();
  let mode: WalkMode = "stroll";
  let walk = startWalk(canvas.clientWidth);
  let shown = 0;
  let velocity = 0;
  let doneAt = 0;
  let last = 0;
  let request = 0;
  let blinks = false;
  let resting: ReturnType<typeof setTimeout> | undefined;
  let [ink, paper] = ["", ""];

  const wake = (): void => {
    request ||= requestAnimationFrame(frame);
  };

  /** While the agent waits or looks, the figure moves a little every few seconds. */
  const restFor = (ms: number): void => {
    resting = setTimeout(() => {
      resting = undefined;
      const chance = Math.random();
      const direction = Math.random() < 0.5 ? -1 : 1;
      if (blinks) blinks = false;
      else if (chance < 0.35) blinks = true;
      else walk = fidget(walk, canvas.clientWidth, chance < 0.65 ? 0 : direction * between(wander));
      wake();
    }, ms);
  };

  /** The end that is on show follows the page's own, with some weight. Tells whether it still moves. */
  const followEdge = (height: number, seconds: number): boolean => {
    if (shown === 0 || prefersReducedMotion()) shown = height;
    velocity += (stiffness * (height - shown) - damping * velocity) * seconds;
    velocity = Math.min(fastest, Math.max(-fastest, velocity));
    shown += velocity * seconds;
    const moves = Math.abs(height - shown) >= 0.05 || Math.abs(velocity) >= 0.5;
    if (!moves) [shown, velocity] = [height, 0];
    return moves;
  };

  const frame = (now: number): void => {
    request = 0;
    const seconds = last ? Math.min(longestStep, (now - last) / 1000) : 0;
    last = now;
    const { height } = edge.at();
    const grew = height > shown + 1;
    const edgeMoves = followEdge(height, seconds);
    if ((mode === "wait" || mode === "look") && !prefersReducedMotion() && resting === undefined)
      restFor(blinks ? blinkMs : between(restMs));
    const before = walk.x;
    if (prefersReducedMotion()) walk = { ...startWalk(0), step: 0 };
    else walk = goOn(walk, { mode, now, seconds, width: canvas.clientWidth, grew });
    for (let dot = Math.ceil((Math.min(before, walk.x) - dotEvery / 2) / dotEvery); ; dot++) {
      const x = dot * dotEvery + dotEvery / 2;
      if (x >= Math.max(before, walk.x)) break;
      steppedAt.set(dot, now);
    }
    paint(now);
    const glows = [...steppedAt.values()].some((at) => now - at < glowMs);
    const hops = mode === "done" && now - doneAt < hopMs;
    const walks =
      !prefersReducedMotion() && (mode === "walk" || mode === "stroll" || walk.goal !== undefined);
    if (edgeMoves || glows || hops || walks) wake();
    else last = 0;
  };

  const paint = (now: number): void => {
    const [width, height] = [canvas.clientWidth, canvas.clientHeight];
    const page = edge.at();
    const top = page.frame ? page.frame.getBoundingClientRect().top - canvas.getBoundingClientRect().top : 0;
    const bottom = top + shown - page.y;
    const ground = Math.min(bottom + edgeGap, height - floorGap);
    context.clearRect(0, 0, width, height);
    if (shown < page.height) fade(bottom - veilHeight, bottom, height);
    if (bottom + edgeGap > height - floorGap) fade(height - 52, height - 20, height);

    context.fillStyle = ink;
    for (let dot = 0, x = dotEvery / 2; x < width; dot++, x += dotEvery) {
      const light = prefersReducedMotion() ? restLight : lightOf(x, now - (steppedAt.get(dot) ?? -Infinity));
      context.globalAlpha = Math.min(1, light) * Math.min(1, x / fadeWidth, (width - x) / fadeWidth);
      context.fillRect(x - dotSize / 2, ground - dotSize / 2, dotSize, dotSize);
    }
    context.globalAlpha = 1;
    const sinceDone = now - doneAt;
    const hop =
      mode === "done" && sinceDone < hopMs && !prefersReducedMotion()
        ? Math.round(Math.abs(Math.sin((Math.PI * sinceDone * 2) / hopMs)) * hopHeight)
        : 0;
    drawWalker(context, walk.x, ground - hop, { ...walk, looksUp: mode === "look", blinks });
  };

  /** A dot flares up when it is stepped on, and a little before. */
  const lightOf = (x: number, age: number): number => {
    const glow = Math.max(0, 1 - age / glowMs) ** 1.5;
    const ahead = (x - walk.x) * walk.face;
    const lead = mode === "walk" && ahead >= 0 && ahead <= leadLength ? (1 - ahead / leadLength) * 0.5 : 0;
    const rest = age === Infinity ? 0.05 : 0.05 + (restLight - 0.05) * Math.min(1, age / returnMs);
    return rest + 0.55 * Math.max(glow, lead);
  };

  /** From clear to the panel's own colour, and on to the end. */
  const fade = (from: number, to: number, end: number): void => {
    const gradient = context.createLinearGradient(0, from, 0, to);
    gradient.addColorStop(0, `rgb(from ${paper} r g b / 0)`);
    gradient.addColorStop(1, paper);
    context.fillStyle = gradient;
    context.fillRect(0, from, canvas.clientWidth, end - from);
  };

  const size = (): void => {
    const ratio = devicePixelRatio || 1;
    canvas.width = Math.round(canvas.clientWidth * ratio);
    canvas.height = Math.round(canvas.clientHeight * ratio);
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    wake();
  };
  const sizes = new ResizeObserver(size);
  sizes.observe(canvas);
  const leaveEdge = edge.watch(wake);
  return {
    show: (next) => {
      if (next === "done" && mode !== "done") doneAt = performance.now();
      if (next !== mode) {
        clearTimeout(resting);
        resting = undefined;
        blinks = false;
        walk = { ...walk, goal: undefined };
      }
      mode = next;
      const style = getComputedStyle(canvas);
      [ink, paper] = [style.color, style.fill];
      wake();
    },
    stop: () => {
      cancelAnimationFrame(request);
      clearTimeout(resting);
      sizes.disconnect();
      leaveEdge();
    },
  };
}

function between([least, most]: readonly [number, number]): number {
  return least + Math.random() * (most - least);
}
