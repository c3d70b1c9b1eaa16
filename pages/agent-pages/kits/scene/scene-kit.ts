import * as THREE from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";

export interface SceneKit {
  /** Loads a ".glb" or ".gltf" file that needs no other file. */
  readonly parse: (file: ArrayBuffer) => Promise<{ readonly scene: THREE.Group }>;
  readonly THREE: typeof THREE;
  readonly RoomEnvironment: typeof RoomEnvironment;
}

const scene: SceneKit = {
  parse: (file) => new GLTFLoader().parseAsync(file, ""),
  THREE,
  RoomEnvironment,
};

Object.assign((window as unknown as { readonly zumo: object }).zumo, { scene });
