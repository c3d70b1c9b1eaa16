import { type Camera, type Group, LoadingManager } from "three";
import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { embeddedImages, refuseOuterUrl } from "./embedded-images.ts";
import { isMeshoptGlb } from "./glb.ts";
import { startMeshoptPool } from "./meshopt-pool.ts";
import { modelLimits } from "./model-limits.ts";

const manager = new LoadingManager().setURLModifier(refuseOuterUrl);

/** Reads the scene of a GLB file. */
export async function loadModel(
  bytes: Uint8Array<ArrayBuffer>,
): Promise<{ readonly scene: Group; readonly cameras: readonly Camera[] }> {
  const pool = isMeshoptGlb(bytes) ? await startMeshoptPool() : undefined;
  try {
    const loader = new GLTFLoader(manager)
      .register(modelLimits)
      .register(embeddedImages)
      .setMeshoptDecoder(pool?.decoder ?? MeshoptDecoder);
    return await loader.parseAsync(bytes.buffer, "");
  } finally {
    pool?.stop();
  }
}
