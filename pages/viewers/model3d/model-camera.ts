import { MathUtils, OrthographicCamera, PerspectiveCamera, Spherical, type Vector3 } from "three";
import { OrbitControls } from "three/addons/controls/OrbitControls.js";
import { followAttention, hasAttention } from "~/pages/base/attention.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { fitCameraDistance } from "./camera-distance.ts";
import type { Framing } from "./framing.ts";
import { TapReader } from "./taps.ts";
import { type ModelViewpoint, nearestTurn, viewAt, type ViewMotion } from "./view-motion.ts";

const zoomLimits = [0.4, 6] as const;
const previewSpeed = 1.6;
const longestStepMs = 100;

/** Looks at a model, as the file's own camera does at first and then from wherever a person moves it. */
export class ModelCamera {
  readonly #canvas: HTMLCanvasElement;
  readonly #isPreview: boolean;
  readonly #onMoved: () => void;
  readonly #perspective = new PerspectiveCamera();
  readonly #orthographic = new OrthographicCamera();
  readonly #controls: OrbitControls;
  readonly #listening = new AbortController();
  /** Whether a preview stands still, since each of its pictures takes long. */
  isStill = false;
  #isActive = true;
  #framing: Framing | undefined;
  /** The view that a reset leads back to. */
  #home: ModelViewpoint | undefined;
  #motion: ViewMotion | undefined;
  #steppedMs = 0;

  /** `onMoved` hears of every change of the view, and when one is about to begin. */
  constructor(canvas: HTMLCanvasElement, isPreview: boolean, onMoved: () => void) {
    this.#canvas = canvas;
    this.#isPreview = isPreview;
    this.#onMoved = onMoved;
    this.#controls = new OrbitControls(this.#perspective, canvas);
    this.#controls.enableDamping = true;
    this.#controls.dampingFactor = 0.1;
    this.#controls.zoomToCursor = true;
    [this.#controls.minZoom, this.#controls.maxZoom] = zoomLimits;
    this.#controls.autoRotateSpeed = previewSpeed;
    if (isPreview) {
      this.#controls.disconnect();
      // It turns for whoever is there to see it.
      this.#listening.signal.addEventListener("abort", followAttention(onMoved));
    }
    this.#listen();
  }

  /** What the scene is drawn through. */
  get lens(): PerspectiveCamera | OrthographicCamera {
    return this.#framing?.basis.isOrthographic ? this.#orthographic : this.#perspective;
  }

  get viewpoint(): ModelViewpoint | undefined {
    return this.#home && this.#currentView();
  }

  /** Takes up a model, or lets go of the one before. */
  frame(framing: Framing | undefined): void {
    this.#motion = undefined;
    this.#framing = framing;
    this.#home = framing && viewFrom(framing.position, framing.target, 1);
    if (!framing) return;
    const { lens } = this;
    lens.near = framing.near;
    lens.far = framing.far;
    const controls = this.#controls;
    controls.object = lens;
    controls.minDistance = framing.minDistance;
    controls.maxDistance = framing.maxDistance;
    controls.minPolarAngle = framing.minPolarAngle;
    controls.maxPolarAngle = framing.maxPolarAngle;
    controls.cursor.copy(framing.focus.center);
    controls.maxTargetRadius = framing.reach;
  }

  /** Suits a viewport of this shape. */
  fit(aspect: number): void {
    if (!this.#framing) return;
    const { basis, points } = this.#framing;
    // In a narrower viewport than the file's camera had, as much shows from left to right, and more above and below.
    const widening = aspect < basis.aspect ? basis.aspect / aspect : 1;
    if (basis.isOrthographic) {
      const halfHeight = basis.halfHeight * widening;
      const camera = this.#orthographic;
      [camera.top, camera.bottom] = [halfHeight, -halfHeight];
      [camera.left, camera.right] = [-halfHeight * aspect, halfHeight * aspect];
    } else {
      const camera = this.#perspective;
      const tangent = Math.tan(MathUtils.degToRad(basis.fieldOfView) / 2) * (this.#isPreview ? 1 : widening);
      camera.fov = MathUtils.radToDeg(2 * Math.atan(tangent));
      camera.aspect = aspect;
      if (points.length > 0) this.#keepWholeInSight(tangent, aspect);
    }
    this.lens.updateProjectionMatrix();
  }

  /** Jumps to a view, or to the first one. */
  show(view = this.#home): void {
    if (!view) return;
    const { lens } = this;
    const controls = this.#controls;
    const { target, radius, phi, theta, zoom } = view;
    // After a drag, the controls go on turning for a moment. That is cut off, or it would shift the view.
    const { enableDamping } = controls;
    controls.enableDamping = false;
    controls.update();
    controls.target.copy(target);
    lens.position.setFromSphericalCoords(radius, phi, theta).add(target);
    if (lens.zoom !== zoom) {
      lens.zoom = zoom;
      lens.updateProjectionMatrix();
    }
    controls.update();
    controls.enableDamping = enableDamping;
  }

  /** Goes on with what moves the view. Answers whether there is more to come. */
  step(nowMs: number): boolean {
    const elapsedMs = Math.min(longestStepMs, nowMs - this.#steppedMs);
    this.#steppedMs = nowMs;
    const controls = this.#controls;
    controls.autoRotate = this.#isPreview && !this.isStill && hasAttention() && !prefersReducedMotion();
    if (!this.#motion) {
      // Nobody sees a preview come to rest: it stops at once.
      if (controls.autoRotate || !this.#isPreview) controls.update(elapsedMs / 1000);
      return controls.autoRotate;
    }
    const [view, isOver] = viewAt(this.#motion, nowMs);
    if (isOver) this.#motion = undefined;
    this.show(view);
    return true;
  }

  /** Whether people can move it. */
  setActive(isActive: boolean): void {
    this.#isActive = isActive;
    this.#motion = undefined;
    if (!isActive) this.#controls.disconnect();
    else if (!this.#isPreview) this.#controls.connect(this.#canvas);
  }

  zoom(factor: number): void {
    this.#moveTo(240, (view) => {
      const { minDistance, maxDistance } = this.#controls;
      return this.#framing?.basis.isOrthographic
        ? { ...view, zoom: MathUtils.clamp(view.zoom * factor, ...zoomLimits) }
        : { ...view, radius: MathUtils.clamp(view.radius / factor, minDistance, maxDistance) };
    });
  }

  /** Turns the model to the right. */
  rotate(degrees: number): void {
    this.#moveTo(320, (view) => ({ ...view, theta: view.theta - MathUtils.degToRad(degrees) }));
  }

  tilt(degrees: number): void {
    const { minPolarAngle, maxPolarAngle } = this.#controls;
    this.#moveTo(320, (view) => ({
      ...view,
      phi: MathUtils.clamp(view.phi - MathUtils.degToRad(degrees), minPolarAngle, maxPolarAngle),
    }));
  }

  /** Back to how the model was first seen. */
  reset(): void {
    this.#moveTo(400, ({ theta }, home) => ({ ...home, theta: nearestTurn(theta, home.theta) }));
  }

  dispose(): void {
    this.#listening.abort();
    this.#controls.dispose();
  }

  #listen(): void {
    const { signal } = this.#listening;
    const canvas = this.#canvas;
    const controls = this.#controls;
    const taps = new TapReader();
    controls.addEventListener("change", () => {
      this.#stayAboveFloor();
      this.#onMoved();
    });
    controls.addEventListener("start", () => {
      this.#motion = undefined;
      controls.enableDamping = !prefersReducedMotion();
    });
    // In the capture phase, so that the speed is set before the controls handle the same event.
    const early = { signal, capture: true, passive: true };
    canvas.addEventListener("wheel", () => (controls.zoomSpeed = 2), early);
    canvas.addEventListener(
      "pointerdown",
      (event) => {
        controls.zoomSpeed = 1;
        taps.press(event);
      },
      early,
    );
    canvas.addEventListener(
      "pointerup",
      (event) => {
        if (taps.release(event) && this.#isActive && !this.#isPreview) this.reset();
      },
      { signal },
    );
    canvas.addEventListener("pointercancel", () => taps.cancel(), { signal });
    for (const gesture of ["gesturestart", "gesturechange", "gestureend"])
      canvas.addEventListener(gesture, (event) => event.preventDefault(), { signal });
  }

  #currentView(): ModelViewpoint {
    const { object, target } = this.#controls;
    return viewFrom(object.position, target, this.lens.zoom);
  }

  #moveTo(durationMs: number, change: (view: ModelViewpoint, home: ModelViewpoint) => ModelViewpoint): void {
    if (!this.#home) return;
    const startMs = performance.now();
    // Presses in quick succession add up.
    const to = change(this.#motion?.to ?? this.#currentView(), this.#home);
    const from = this.#motion ? viewAt(this.#motion, startMs)[0] : this.#currentView();
    if (prefersReducedMotion() || !this.#isActive) {
      this.#motion = undefined;
      this.show(to);
    } else this.#motion = { from, to, startMs, durationMs };
    this.#onMoved();
  }

  #stayAboveFloor(): void {
    const { target, object } = this.#controls;
    const rise = (this.#framing?.floor ?? -Infinity) - target.y;
    if (rise <= 0) return;
    target.y += rise;
    object.position.y += rise;
  }

  /** A preview turns, and is to stay in sight the whole way round. */
  #keepWholeInSight(tangent: number, aspect: number): void {
    const home = this.#home!;
    const radius = fitCameraDistance(this.#framing!.points, home.phi, tangent, tangent * aspect);
    this.#home = { ...home, radius };
    const camera = this.#perspective;
    const controls = this.#controls;
    controls.maxDistance = Math.max(controls.maxDistance, 1.5 * radius);
    camera.far = Math.max(camera.far, 3 * radius);
    camera.position.sub(controls.target).setLength(radius).add(controls.target);
  }
}

function viewFrom(position: Vector3, target: Vector3, zoom: number): ModelViewpoint {
  const { radius, phi, theta } = new Spherical().setFromVector3(position.clone().sub(target));
  return { target: target.clone(), radius, phi, theta, zoom };
}
