import type { BufferGeometry, Mesh, MeshStandardMaterial } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { afterEach, expect, test, vi } from "vitest";
import { embeddedImages } from "./embedded-images.ts";
import { triangleFile } from "./testing/glb-file.ts";

afterEach(() => vi.unstubAllGlobals());

test("pictures that unpack to gigabytes are left out, and the rest of the model shows", async () => {
  vi.stubGlobal("createImageBitmap", async () => ({ width: 16_000, height: 16_000, close: () => undefined }));
  const part = { buffer: 0, byteLength: 36 };
  const file = triangleFile({
    bufferViews: [part, part],
    images: [0, 1].map((bufferView) => ({ bufferView, mimeType: "image/png" })),
    textures: [{ source: 0 }, { source: 1 }],
    materials: [{ pbrMetallicRoughness: { baseColorTexture: { index: 0 } }, emissiveTexture: { index: 1 } }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0 }, material: 0 }] }],
  });
  const { scene } = await new GLTFLoader().register(embeddedImages).parseAsync(await file.arrayBuffer(), "");
  const [mesh] = scene.children;
  const { map, emissiveMap } = (mesh as Mesh<BufferGeometry, MeshStandardMaterial>).material;
  expect([map, emissiveMap].filter((picture) => picture !== null)).toHaveLength(1);
});
