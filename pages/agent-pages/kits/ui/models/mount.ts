/*
 * Loads the model file that an element names and keeps a picture of it running inside the element.
 * The bytes are read and parsed, the model is put into a scene of its own, and either the
 * turntable or the walk-through supplies the camera and the movement. One abort signal ties
 * everything together: each step registers its own cleanup on it, and both a failure and the
 * element's removal fire it.
 */
import type { Material, Mesh, Object3D, Texture } from "three";
import { pageFiles } from "../../../protocol/page-bridge.ts";
import { elementFrom } from "../elements.ts";
import { joinStage, type Stage } from "./stage.ts";
import { turntable } from "./turntable.ts";
import type { Setting, View } from "./view.ts";
import { walkThrough } from "./walk-through.ts";

/**
 * In seconds. After a pause of 3 seconds, as in a background tab, the view moves on by 0.05
 * instead of jumping.
 */
const longestStep = 0.05;

export function isModelFile(path: string | undefined): boolean {
  return /\.(glb|gltf)$/i.test(path ?? "");
}

/** Shows the model that the element names, for as long as the element is in the page. */
export async function mountModel(element: HTMLElement): Promise<void> {
  // Also replaces the empty state that an earlier failure leaves behind.
  element.dataset["state"] ||= "loading";
  const closing = new AbortController();
  try {
    const kit = window.zumo.scene;
    if (!kit?.parse) throw new Error("The page has no scene kit");
    const { look, model: path } = element.dataset;
    const file = await pageFiles().fileBytes(look ?? path!);
    const { scene: model } = await kit.parse(file);
    // Registered as soon as there is a model, so that a failure in any later step still frees it.
    closing.signal.addEventListener("abort", () => release(model));
    const stage = joinStage(kit);
    closing.signal.addEventListener("abort", stage.close);

    const scene = new kit.THREE.Scene();
    scene.environment = stage.environment;
    const box = new kit.THREE.Box3().setFromObject(model);
    const setting: Setting = { element, engine: kit.THREE, scene, model, box, signal: closing.signal };
    run(setting, look === undefined ? turntable(setting) : walkThrough(setting), { stage, closing });
    delete element.dataset["state"];
  } catch (error) {
    // Runs just the cleanups registered so far; if reading the file failed, there are none.
    closing.abort();
    console.error("zk model", error);
    element.dataset["state"] = "";
    element.append(
      viewWith(
        elementFrom(
          `<span class="zk-tile-failed"><span class="zk-state" data-state="failed"></span>The 3D view didn't load.</span>`,
        ),
      ),
    );
  }
}

/** The box that a view has within its element, whatever else is in there. */
function viewWith(content: Element): HTMLElement {
  const view = document.createElement("span");
  view.className = "zk-view";
  view.append(content);
  return view;
}

function run(
  { element, scene, signal }: Setting,
  { camera, turning, advance }: View,
  { stage, closing }: { readonly stage: Stage; readonly closing: AbortController },
): void {
  const canvas = document.createElement("canvas");
  const view = viewWith(canvas);
  element.append(view);
  const sizes = new ResizeObserver(() => {
    const { clientWidth: width, clientHeight: height } = view;
    if (!width || !height) return;
    // At a pixel ratio of 3, a view of 200 by 150 gets a canvas of 400 by 300, not 600 by 450.
    const ratio = Math.min(devicePixelRatio, 2);
    canvas.width = Math.round(width * ratio);
    canvas.height = Math.round(height * ratio);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    // A new size empties the picture.
    stage.draw(scene, camera, canvas);
  });
  let isInView = true;
  const sight = new IntersectionObserver((entries) => {
    isInView = entries.at(-1)!.isIntersecting;
  });
  signal.addEventListener("abort", () => {
    sizes.disconnect();
    sight.disconnect();
    view.remove();
    element.toggleAttribute("data-mounted", false);
  });
  // Sets the starting pose before the size observer draws the first picture.
  advance(0);
  sizes.observe(view);
  sight.observe(element);

  let before = performance.now();
  const step = (now: number) => {
    // Removal is noticed only here, so the loop has to go on even while the element is out of
    // sight.
    if (!element.isConnected) {
      closing.abort();
      return;
    }
    const seconds = Math.min(longestStep, Math.max(0, now - before) / 1000);
    before = now;
    turning.idleSeconds += seconds;
    if (isInView) {
      advance(seconds);
      stage.draw(scene, camera, canvas);
    }
    requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
}

/** Gives back the graphics memory of a model. */
function release(model: Object3D): void {
  model.traverse((part) => {
    const { geometry, material } = part as Partial<Mesh>;
    geometry?.dispose();
    // A mesh may have one material, a list or none; all three become a flat list.
    for (const one of [material ?? []].flat()) releaseMaterial(one);
  });
}

function releaseMaterial(material: Material): void {
  // Disposing of a material doesn't free its textures, so they are looked up among its properties.
  for (const value of Object.values(material))
    if ((value as Texture | null)?.isTexture) (value as Texture).dispose();
  material.dispose();
}
