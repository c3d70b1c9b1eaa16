import type { Box3, Group, PerspectiveCamera, Scene } from "three";
import type { SceneKit } from "../../../protocol/page-bridge.ts";
import type { Turning } from "./turning.ts";

/** A model that has been read, and the stage on which it is shown. */
export interface Setting {
  readonly element: HTMLElement;
  readonly engine: SceneKit["THREE"];
  readonly scene: Scene;
  readonly model: Group;
  readonly box: Box3;
  /** Aborts when the view is torn down. */
  readonly signal: AbortSignal;
}

export interface View {
  readonly camera: PerspectiveCamera;
  readonly turning: Turning;
  /** Moves what moves, before a frame is drawn. */
  readonly advance: (seconds: number) => void;
}
