/*
 * Checks in a real browser that the scene kit can load models inside a page that may fetch
 * nothing. The first test builds a one-triangle model as JSON and gives its shape and picture once
 * as data addresses and once as files beside the page. The second loads a packed model. Both go
 * through `parse` and compare the positions that come out.
 */
import type { Mesh, MeshStandardMaterial } from "three";
import { expect, test } from "vitest";
import { packedTriangleFile } from "~/pages/viewers/model3d/testing/glb-file.ts";
import { openKitPage } from "../testing/kit-page.ts";

/**
 * Three corners of three floats, 4 bytes each: the 36 bytes that the description below states.
 */
const triangle = new Float32Array([0, 0, 0, 1, 0, 0, 0, 1, 0]).buffer;
const skin =
  "iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAIAAAB7QOjdAAAADUlEQVR4nGNQaHAAIgAF5wHB1HO7ngAAAABJRU5ErkJggg==";
const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (letter) => letter.codePointAt(0)!);
/**
 * Keyed by decoded names: the model says "my%20triangle.bin", and the reader is asked for "my
 * triangle.bin".
 */
const files: Readonly<Record<string, ArrayBuffer>> = {
  "my triangle.bin": triangle,
  "skin.png": bytesOf(skin).buffer,
};

test.each([
  ["in the file itself", dataUrl(triangle), `data:image/png;base64,${skin}`],
  ["beside the page", "my%20triangle.bin", "skin.png"],
])("a page that may fetch nothing reads a model whose parts lie %s", async (_where, shape, picture) => {
  const readFile = (path: string) => Promise.resolve(files[path]!);
  const { document } = await openKitPage("", { hasScene: true, readFile });
  const page = document.defaultView!;
  const description = {
    asset: { version: "2.0" },
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0 }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0 }, material: 0 }] }],
    materials: [{ pbrMetallicRoughness: { baseColorTexture: { index: 0 } } }],
    textures: [{ source: 0 }],
    images: [{ uri: picture }],
    accessors: [{ bufferView: 0, componentType: 5126, count: 3, type: "VEC3" }],
    bufferViews: [{ buffer: 0, byteLength: 36 }],
    buffers: [{ uri: shape, byteLength: 36 }],
  };
  // Encoded by the page's own window, because the loader recognises a buffer by `instanceof`,
  // which fails across windows.
  const file = new page.TextEncoder().encode(JSON.stringify(description)).buffer;
  const { scene } = await page.zumo.scene!.parse(file);
  const mesh = scene.children[0] as Mesh;
  expect([...mesh.geometry.attributes["position"]!.array]).toEqual([0, 0, 0, 1, 0, 0, 0, 1, 0]);
  // The picture is an image element, not a bitmap, because `readInPage` puts in a `TextureLoader`.
  // Its natural size is known only if it really loaded.
  const image = (mesh.material as MeshStandardMaterial).map!.image as HTMLImageElement;
  expect([image.naturalWidth, image.naturalHeight]).toEqual([2, 1]);
});

test("it reads a model that is compressed for the web", async () => {
  const { document } = await openKitPage("", { hasScene: true });
  const page = document.defaultView!;
  // Copied into the page's window for the same `instanceof` check.
  const file = page.structuredClone(await packedTriangleFile().arrayBuffer());
  const { scene } = await page.zumo.scene!.parse(file);
  const mesh = scene.children[0] as Mesh;
  expect([...mesh.geometry.attributes["position"]!.array]).toEqual([0, 0, 0, 1, 0, 0.5, 0, 1, 1]);
});

function dataUrl(bytes: ArrayBuffer): string {
  // Each byte becomes one character below 256, which is all that `btoa` takes. The spread passes
  // each byte as an argument, so this suits small buffers only.
  return `data:application/octet-stream;base64,${btoa(String.fromCodePoint(...new Uint8Array(bytes)))}`;
}
