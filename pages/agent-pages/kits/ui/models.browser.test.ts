/*
 * Checks in a browser that a tile draws its model in the light of its surroundings, cleans up when
 * it is removed, and says so when loading fails. The limits are long because drawing may have to
 * do without a graphics card.
 */
import { expect, test } from "vitest";
import cup from "~/packages/samples/files/sage-cup.glb?url";
import { openKitPage } from "../testing/kit-page.ts";

const readFile = async () => (await fetch(cup)).arrayBuffer();

test("a tile that names a model shows it, and lets go of it when it leaves", async () => {
  const tile = '<figure class="zk-tile" data-model="cups/SAGE.GLB" style="width:200px"></figure>';
  const { part } = await openKitPage(tile, { hasScene: true, readFile });
  const figure = part("figure");
  // The first picture takes long where there is no graphics card.
  await expect.poll(() => greenOf(part("canvas")), { timeout: 60_000 }).toBeGreaterThan(4);
  expect(figure.dataset["state"]).toBeUndefined();

  figure.remove();
  // This poll and the one above may take 20 and 60 seconds, which fits into the 90 seconds of the
  // whole test.
  await expect.poll(() => figure.hasAttribute("data-mounted"), { timeout: 20_000 }).toBe(false);
  expect(figure.querySelector("canvas")).toBeNull();
}, 90_000);

/** How much greener than red the cup's glaze is: without the picture around it, the cup is white. */
function greenOf(canvas: HTMLElement | null): number {
  if (!canvas) return 0;
  const { width, height } = canvas as HTMLCanvasElement;
  const pen = (canvas as HTMLCanvasElement).getContext("2d")!;
  // Reads the one pixel in the middle. White or an empty canvas gives a difference of 0, which
  // stays below the limit of 4.
  const [red, green] = pen.getImageData(width / 2, height / 2, 1, 1).data;
  return green! - red!;
}

test.each([
  ["the page has no scene kit", { readFile }],
  ["the file can't be read", { hasScene: true }],
])("a tile says that its model didn't load when %s", async (_why, options) => {
  const { part } = await openKitPage('<figure class="zk-tile" data-model="cup.glb"></figure>', options);
  await expect.poll(() => part("figure").textContent, { timeout: 5000 }).toBe("The 3D view didn't load.");
  expect(part("canvas")).toBeNull();
});
