/*
 * Centres a model on a group that turns by dragging, coasts after a push and turns by itself when
 * left alone, while the camera stands still.
 */
import { wantsStillness } from "../animation.ts";
import { coast, turnByHand } from "./turning.ts";
import type { Setting, View } from "./view.ts";

const reach = { across: 0.01, down: 0.006, tip: 0.5 };
const coasting = { friction: 0.92, restSeconds: 2.5, idleSpeed: 0.25 };

/** The whole model, turned by dragging, and slowly by itself. */
export function turntable({ element, engine, scene, model, box, signal }: Setting): View {
  const radius = box.getSize(new engine.Vector3()).length() / 2;
  // Puts the middle of the model at the origin, so that it turns about itself.
  model.position.sub(box.getCenter(new engine.Vector3()));
  const table = new engine.Group();
  table.add(model);
  scene.add(table);
  // Far enough for models that are measured in millimetres.
  const camera = new engine.PerspectiveCamera(30, 1, 0.01, Math.max(100, radius * 10));
  // The distance grows with the model: at a radius of 50 the camera is about 182 away, within the
  // far limit of 500.
  camera.position.set(0, 0.6 * radius, 3.6 * radius);
  camera.lookAt(0, 0, 0);
  const turning = turnByHand(element, Number(element.dataset["yaw"] ?? 0.6), reach, signal);
  return {
    camera,
    turning,
    advance(seconds) {
      coast(turning, seconds, coasting, wantsStillness());
      table.rotation.set(turning.pitch, turning.yaw, 0);
    },
  };
}
