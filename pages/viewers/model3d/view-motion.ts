import { Vector3 } from "three";

/** Where a camera looks, and from where: on a sphere around its target. */
export interface ModelViewpoint {
  readonly target: Vector3;
  readonly radius: number;
  /** From the vertical. */
  readonly phi: number;
  /** Around the vertical. */
  readonly theta: number;
  /** Of a camera without perspective. */
  readonly zoom: number;
}

export interface ViewMotion {
  readonly from: ModelViewpoint;
  readonly to: ModelViewpoint;
  readonly startMs: number;
  readonly durationMs: number;
}

/** The view on the way, and whether the motion has ended. */
export function viewAt(motion: ViewMotion, nowMs: number): readonly [view: ModelViewpoint, isOver: boolean] {
  const { from, to, startMs, durationMs } = motion;
  const progress = Math.min(1, Math.max(0, (nowMs - startMs) / durationMs));
  if (progress === 1) return [to, true];
  const part = 1 - (1 - progress) ** 5;
  const view = {
    target: new Vector3().lerpVectors(from.target, to.target, part),
    radius: between(from.radius, to.radius, part),
    phi: from.phi + (to.phi - from.phi) * part,
    theta: from.theta + (to.theta - from.theta) * part,
    zoom: between(from.zoom, to.zoom, part),
  };
  return [view, false];
}

/** The angle nearest to `from` that points the same way as `to`. */
export function nearestTurn(from: number, to: number): number {
  const turn = 2 * Math.PI;
  return to + Math.round((from - to) / turn) * turn;
}

/** Distances and zooms change by factors, so that every moment looks equally fast. */
function between(from: number, to: number, part: number): number {
  return from * (to / from) ** part;
}
