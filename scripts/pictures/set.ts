/*
 * Renders a list of things as one picture and returns it on a new canvas. The renderer and the
 * room's reflections are made once on load and shared by all shots, while scene, light, floor and
 * camera are new each time. `shoot` renders at twice the size, then paints the backdrop on a plain
 * canvas and draws the render over it, scaled down.
 */
import {
  ACESFilmicToneMapping,
  DirectionalLight,
  Mesh,
  type Object3D,
  PCFSoftShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  ShadowMaterial,
  Vector3,
  WebGLRenderer,
} from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";

export interface Shot {
  readonly width: number;
  readonly height: number;
  /** The backdrop's colours from top to foot; without them the things are cut out. */
  readonly backdrop?: readonly [string, string];
  readonly from: readonly [number, number, number];
  readonly to: readonly [number, number, number];
  /**
   * The vertical field of view in degrees, so a smaller number brings things closer.
   */
  readonly lens?: number;
  readonly things: readonly Object3D[];
  /** 1 is daylight. */
  readonly sun?: number;
}

/**
 * `alpha` leaves empty parts clear for the backdrop or a cutout, and `preserveDrawingBuffer` keeps
 * the pixels there to be copied after the render.
 */
const renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
renderer.toneMapping = ACESFilmicToneMapping;
renderer.toneMappingExposure = 1.08;
renderer.shadowMap.enabled = true;
renderer.shadowMap.type = PCFSoftShadowMap;
const room = new PMREMGenerator(renderer).fromScene(new RoomEnvironment(), 0.04).texture;

/** Draws larger than asked, and makes it small again: edges come out smooth. */
export function shoot({
  width,
  height,
  backdrop,
  from,
  to,
  lens = 26,
  things,
  sun = 1,
}: Shot): HTMLCanvasElement {
  const scene = new Scene();
  scene.environment = room;
  scene.environmentIntensity = 0.5 * sun;
  const light = new DirectionalLight("#fff1e0", 2.3 * sun);
  light.position.set(4, 9, 7);
  light.castShadow = true;
  light.shadow.mapSize.set(4096, 4096);
  light.shadow.radius = 9;
  light.shadow.normalBias = 0.03;
  // Only what is inside this box, seen from the light, casts or gets shadows; a wider one spreads
  // the same shadow map thinner.
  Object.assign(light.shadow.camera, { left: -11, right: 11, top: 8, bottom: -8, near: 1, far: 30 });
  const floor = new Mesh(new PlaneGeometry(80, 60), new ShadowMaterial({ opacity: 0.22 }));
  floor.rotation.x = -Math.PI / 2;
  floor.receiveShadow = true;
  // The floor shows nothing but shadows, and a cutout has none of them.
  floor.visible = backdrop !== undefined;
  scene.add(light, floor, ...things);
  const camera = new PerspectiveCamera(lens, width / height, 0.1, 100);
  camera.position.set(...from);
  camera.lookAt(new Vector3(...to));
  renderer.setSize(width * 2, height * 2);
  renderer.render(scene, camera);
  // Gives the things back without a parent, so a caller can use them in its next shot.
  scene.remove(...things);

  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d")!;
  if (backdrop) {
    const gradient = context.createLinearGradient(0, 0, 0, height);
    gradient.addColorStop(0, backdrop[0]);
    gradient.addColorStop(1, backdrop[1]);
    context.fillStyle = gradient;
    context.fillRect(0, 0, width, height);
  }
  context.imageSmoothingQuality = "high";
  // Copied because the next shot draws over the renderer's own canvas.
  context.drawImage(renderer.domElement, 0, 0, width, height);
  return canvas;
}

/** A bot stands on the floor when its body's foot is at 0. */
export const botFoot = 1.12;
