/*
 * Runs models in a real page and checks what can be seen: the pixels of the canvas, the failure
 * message, the sizes of the views and what lies around them. Loading and drawing take an unknown
 * number of frames, so most checks poll until the page gets there.
 */
import { expect, test } from "vitest";
import cup from "~/packages/samples/files/sage-cup.glb?url";
import { openKitPage } from "../testing/kit-page.ts";

/**
 * Answers with the same sample cup whatever path the page asks for, so the paths in the markup
 * needn't exist.
 */
const readFile = async () => (await fetch(cup)).arrayBuffer();

test("a tile that names a model shows it, and lets go of it when it leaves", async () => {
  const tile = '<figure class="zk-tile" data-model="cups/SAGE.GLB" style="width:200px"></figure>';
  const { part } = await openKitPage(tile, { hasScene: true, readFile });
  const figure = part("figure");
  await expect.poll(() => middleOf(part("canvas"))).toBe(255);
  expect(figure.dataset["state"]).toBeUndefined();

  figure.remove();
  // The view notices the removal only in its next animation frame, so the mark doesn't go at once.
  await expect.poll(() => figure.hasAttribute("data-mounted")).toBe(false);
  expect(figure.querySelector("canvas")).toBeNull();
});

/** How opaque the picture is where the model stands. */
function middleOf(canvas: HTMLElement | null): number {
  // Lets the poll go on while there is no canvas yet. An empty canvas gives 0 as well, and a model
  // in the middle 255.
  if (!canvas) return 0;
  const { width, height } = canvas as HTMLCanvasElement;
  const pen = (canvas as HTMLCanvasElement).getContext("2d")!;
  return pen.getImageData(width / 2, height / 2, 1, 1).data[3]!;
}

// Each case leaves out one of the two options that a model needs, and both have to end in the same
// message.
test.each([
  ["the page has no scene kit", { readFile }],
  ["the file can't be read", { hasScene: true }],
])("a tile says that its model didn't load when %s", async (_why, options) => {
  const { part } = await openKitPage('<figure class="zk-tile" data-model="cup.glb"></figure>', options);
  await expect.poll(() => part("figure").textContent).toBe("The 3D view didn't load.");
  expect(part("canvas")).toBeNull();
});

test("a model that can't be shown leaves the page around it usable", async () => {
  const { document, part } = await openKitPage(
    '<div data-model="gone.glb" style="width:200px"></div><input type="checkbox"><p>Text</p>',
    { hasScene: true },
  );
  await expect.poll(() => part("div").textContent).toBe("The 3D view didn't load.");
  // A failed view takes the same 200 by 150 that a working one gets in an element without a
  // height.
  expect(part("div").clientHeight).toBe(150);
  const { left, top } = part("input").getBoundingClientRect();
  // Finds the topmost element at that point, so a failed view that spread over its neighbours
  // would be caught here.
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(part("input"));
});

test("a view keeps the size of its element, and shows instead of the element's pictures", async () => {
  const dot = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";
  const { document } = await openKitPage(
    `<div data-model="a.glb" style="width:200px"></div><div data-model="a.glb" style="width:200px;height:90px"></div>
    <figure class="zk-tile" data-aspect="1:1" data-model="a.glb" style="width:100px"><img src="${dot}"></figure>
    <div class="zk-hero" data-aspect="16:9" data-look="a.glb"><img src="${dot}"></div>`,
    { hasScene: true, readFile },
  );
  const canvases = () => [...document.querySelectorAll("canvas")];
  await expect.poll(() => canvases().length).toBe(4);
  // Leaves time for further resizes, so that a view that keeps growing with its own canvas would
  // show.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(
    canvases()
      .map(({ clientWidth, clientHeight }) => [clientWidth, clientHeight])
      .slice(0, 3),
  ).toEqual([
    [200, 150],
    [200, 90],
    [100, 100],
  ]);
  // With this option, an image hidden by the visibility property counts as not visible, too.
  for (const picture of document.images)
    expect(picture.checkVisibility({ visibilityProperty: true })).toBe(false);
});
