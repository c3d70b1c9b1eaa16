import {
  DirectionalLight,
  Mesh,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  ShadowMaterial,
  Vector3,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import type { Framing } from "./framing.ts";

/** What stands around a model: soft light from a room, a sun, and a floor that only shows shadows. */
export class ModelRoom {
  readonly scene = new Scene();
  readonly #sun = new DirectionalLight("white", 1.4);
  readonly #ground = new Mesh(new PlaneGeometry(), new ShadowMaterial({ opacity: 0.16 }));
  #environment: { readonly target: WebGLRenderTarget; readonly generator: PMREMGenerator } | undefined;

  constructor() {
    const { shadow } = this.#sun;
    this.#sun.castShadow = true;
    shadow.mapSize.set(1024, 1024);
    shadow.radius = 4;
    shadow.bias = -0.0004;
    this.#ground.rotation.x = -Math.PI / 2;
    this.#ground.receiveShadow = true;
    this.#ground.visible = false;
    this.scene.environmentIntensity = 0.8;
    this.scene.add(this.#sun, this.#sun.target, this.#ground);
  }

  /** Draws the light of the room once; it stays until the room is darkened. */
  light(renderer: WebGLRenderer): void {
    if (this.#environment) return;
    const generator = new PMREMGenerator(renderer);
    const room = new RoomEnvironment();
    const target = generator.fromScene(room, 0.04);
    room.dispose();
    this.#environment = { target, generator };
    this.scene.environment = target.texture;
  }

  darken(): void {
    this.#environment?.target.dispose();
    this.#environment?.generator.dispose();
    this.#environment = undefined;
    this.scene.environment = null;
  }

  /** Puts the sun and the floor where they suit a model. */
  fit({ focus, ground }: Framing): void {
    const { center, radius } = focus;
    this.#ground.visible = ground.isShown;
    this.#ground.position.set(center.x, ground.height, center.z);
    this.#ground.scale.setScalar(8 * radius);
    this.#sun.position.copy(center).add(new Vector3(-3.5, 7, 4.5).setLength(6 * radius));
    this.#sun.target.position.copy(center);
    const { shadow } = this.#sun;
    // Without an offset, flat surfaces cast streaks of shadow on themselves.
    shadow.normalBias = 0.012 * radius;
    const { camera } = shadow;
    [camera.left, camera.bottom] = [-3 * radius, -3 * radius];
    [camera.right, camera.top] = [3 * radius, 3 * radius];
    [camera.near, camera.far] = [radius * 0.1, radius * 14];
    camera.updateProjectionMatrix();
  }

  dispose(): void {
    this.darken();
    this.#ground.geometry.dispose();
    this.#ground.material.dispose();
    this.#sun.dispose();
  }
}
