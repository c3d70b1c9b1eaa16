/*
 * Places the camera inside a model and moves it instead of the model. Dragging sets the yaw and
 * pitch, the wheel sets a wanted field of view, and the keys fill a set of held names. None of
 * these handlers touches the camera itself: advance reads what they left behind once a frame and
 * applies it, so the speed of walking doesn't depend on key repeat.
 */
import type { Vector3 } from "three";
import { clamp } from "~/pages/base/clamp.ts";
import { wantsStillness } from "../animation.ts";
import { coast, turnByHand } from "./turning.ts";
import type { Setting, View } from "./view.ts";

const reach = { across: 0.005, down: 0.004, tip: 1.2 };
const coasting = { friction: 0.9, restSeconds: 3, idleSpeed: 0.08 };
const unitsPerSecond = 1.6;
const radiansPerSecond = 1.2;
const wallDistance = 0.3;
const eyeHeight = 1.6;
const widest = 85;
const narrowest = 30;

/** A place seen from inside: the person looks around by dragging, and walks with the keys. */
export function walkThrough({ element, engine, scene, model, box, signal }: Setting): View {
  scene.add(model, new engine.HemisphereLight(0xffffff, 0x444444, 1.2));
  const turning = turnByHand(element, Number(element.dataset["yaw"] ?? 0), reach, signal);
  const centre = box.getCenter(new engine.Vector3());
  const size = box.getSize(new engine.Vector3());
  const camera = new engine.PerspectiveCamera(Number(element.dataset["fov"] ?? 70), 1, 0.05, 500);
  // Applies the yaw about the upright axis before the pitch, so the horizon stays level when
  // looking up after a turn.
  camera.rotation.order = "YXZ";
  // In a room 4 high the eye is at 1.6 above the floor; in one 2.5 high it is at 1.375.
  camera.position.set(centre.x, box.min.y + Math.min(eyeHeight, 0.55 * size.y), centre.z);
  const eye = (element.dataset["eye"] ?? "").split(",").map(Number);
  // A missing attribute gives a list of one number, so the default place stays.
  if (eye.length === 3 && eye.every(Number.isFinite)) camera.position.fromArray(eye);

  let wantedView = camera.fov;
  element.addEventListener(
    "wheel",
    (event) => {
      // Keeps the page from scrolling, which works only because the listener isn't passive.
      event.preventDefault();
      wantedView = clamp(wantedView + 0.03 * event.deltaY, narrowest, widest);
      turning.idleSeconds = 0;
    },
    { signal, passive: false },
  );
  const held = holdKeys(element, turning, signal);
  const direction = (forward: string, back: string) => Number(held.has(forward)) - Number(held.has(back));

  const walk = (position: Vector3, seconds: number) => {
    // Holding W and the up arrow together gives 2, which is cut to 1 so that nobody walks at
    // double speed.
    const forward = clamp(direction("arrowup", "arrowdown") + direction("w", "s"), -1, 1);
    const sideways = direction("d", "a");
    if (forward === 0 && sideways === 0) return;
    const [sin, cos] = [Math.sin(turning.yaw), Math.cos(turning.yaw)];
    const way = unitsPerSecond * seconds;
    // At a yaw of 0, forward leads towards negative z; after a quarter turn to the left, towards
    // negative x.
    position.x = inside(position.x + (cos * sideways - sin * forward) * way, box.min.x, box.max.x);
    position.z = inside(position.z - (cos * forward + sin * sideways) * way, box.min.z, box.max.z);
  };

  return {
    camera,
    turning,
    advance(seconds) {
      coast(turning, seconds, coasting, wantsStillness());
      turning.yaw += direction("arrowleft", "arrowright") * radiansPerSecond * seconds;
      walk(camera.position, seconds);
      if (Math.abs(wantedView - camera.fov) > 0.01) {
        // Closes a fifth of the gap each frame: from 70 towards 80 it goes to 72, then 73.6.
        camera.fov += (wantedView - camera.fov) / 5;
        camera.updateProjectionMatrix();
      }
      camera.rotation.set(turning.pitch, turning.yaw, 0);
    },
  };
}

/** The walking keys that are down, by their lower-case names. */
function holdKeys(
  element: HTMLElement,
  turning: { idleSeconds: number },
  signal: AbortSignal,
): ReadonlySet<string> {
  const held = new Set<string>();
  // Without a tab index, an element such as a div can't take the focus and gets no keys.
  element.tabIndex = 0;
  element.addEventListener(
    "keydown",
    (event) => {
      // With a modifier it is a shortcut, and its release may never be told.
      if (event.metaKey || event.ctrlKey || event.altKey || !/^(arrow.+|[wasd])$/i.test(event.key)) return;
      event.preventDefault();
      held.add(event.key.toLowerCase());
      turning.idleSeconds = 0;
    },
    { signal },
  );
  element.addEventListener("keyup", ({ key }) => held.delete(key.toLowerCase()), { signal });
  // A key let go after the focus has left is never reported here, and the walk would go on without
  // end.
  element.addEventListener("blur", () => held.clear(), { signal });
  return held;
}

/** Holds the eye a little off the walls; where there is no room for that, in the middle. */
function inside(place: number, from: number, to: number): number {
  // Between 0 and 10 the eye stays within 0.3 and 9.7. Between 0 and 0.4 both limits fall on 0.2.
  const distance = Math.min(wallDistance, (to - from) / 2);
  return clamp(place, from + distance, to - distance);
}
