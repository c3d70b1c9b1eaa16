import { MeshoptDecoder } from "three/addons/libs/meshopt_decoder.module.js";
import type { MeshoptAnswer, MeshoptJob } from "./meshopt-messages.ts";

self.addEventListener("message", ({ data }: MessageEvent<MeshoptJob>) => {
  const { id, count, size, source, mode, filter } = data;
  try {
    const target = new Uint8Array(count * size);
    MeshoptDecoder.decodeGltfBuffer(target, count, size, source, mode, filter);
    answer({ id, target }, [target.buffer]);
  } catch (error) {
    answer({ id, error: error instanceof Error ? error.message : String(error) });
  }
});

void MeshoptDecoder.ready.then(() => answer({ ready: true }));

function answer(message: MeshoptAnswer, transfer: Transferable[] = []): void {
  self.postMessage(message, { transfer });
}
