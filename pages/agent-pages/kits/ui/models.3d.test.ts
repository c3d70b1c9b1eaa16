import { expect, test } from "vitest";
import cup from "~/packages/samples/files/sage-cup.glb?url";
import { openKitPage } from "../testing/kit-page.ts";

const readFile = async () => (await fetch(cup)).arrayBuffer();

test("a tile that names a model shows it, and lets go of it when it leaves", async () => {
  const tile = '<figure class="zk-tile" data-model="cups/SAGE.GLB" style="width:200px"></figure>';
  const { part } = await openKitPage(tile, { hasScene: true, readFile });
  const figure = part("figure");
  await expect.poll(() => middleOf(part("canvas"))).toBe(255);
  expect(figure.dataset["state"]).toBeUndefined();

  figure.remove();
  await expect.poll(() => figure.hasAttribute("data-mounted")).toBe(false);
  expect(figure.querySelector("canvas")).toBeNull();
});

/** How opaque the picture is where the model stands. */
function middleOf(canvas: HTMLElement | null): number {
  if (!canvas) return 0;
  const { width, height } = canvas as HTMLCanvasElement;
  const pen = (canvas as HTMLCanvasElement).getContext("2d")!;
  return pen.getImageData(width / 2, height / 2, 1, 1).data[3]!;
}

test.each([
  ["the page has no scene kit", { readFile }],
  ["the file can't be read", { hasScene: true }],
])("a tile says that its model didn't load when %s", async (_why, options) => {
  const { part } = await openKitPage('<figure class="zk-tile" data-model="cup.glb"></figure>', options);
  await expect.poll(() => part("figure").textContent).toBe("The 3D view didn't load.");
  expect(part("canvas")).toBeNull();
});
