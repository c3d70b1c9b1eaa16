import { expect, test } from "vitest";
import { drawSvg, openDrawer } from "./draw-svg.ts";

const draw = (attributes: string, space?: { readonly width: number; readonly height: number }) =>
  drawSvg({
    text: `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>
      <foreignObject width="100%" height="100%">
        <div xmlns="http://www.w3.org/1999/xhtml" style="height: 100%; background: #f00"></div>
      </foreignObject>
    </svg>`,
    scheme: "light",
    ...(space && { space }),
  });

test.each([
  ["of an ordinary size", 'width="40" height="20"'],
  ["without a size", 'viewBox="0 0 40 20"'],
  ["smaller than a pixel", 'width=".6" height=".3" viewBox="0 0 40 20"'],
  ["as large as a field", 'width="1000000" height="500000" viewBox="0 0 40 20"'],
])("a drawing %s fills its space in its own shape", async (_, attributes) => {
  const picture = (await draw(attributes, { width: 600, height: 600 }))!;
  expect([picture.width, picture.height]).toEqual([600, 300]);
  const context = new OffscreenCanvas(600, 300).getContext("2d")!;
  context.drawImage(picture, 0, 0);
  for (const x of [10, 590]) expect([...context.getImageData(x, 150, 1, 1).data]).toEqual([255, 0, 0, 255]);
});

test("without a space, a drawing keeps its own size", async () => {
  const picture = (await draw('width="40" height="20"'))!;
  expect([picture.width, picture.height]).toEqual([40, 20]);
});

test("a drawing that stands still for a while is looked at only now and then, until it moves", async () => {
  const drawer = openDrawer();
  const nextWaits = async (): Promise<number | undefined> => {
    const text = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20">
      <rect height="9">
        <animate attributeName="width" values="9;20" calcMode="discrete" dur="6s" repeatCount="indefinite"/>
      </rect>
    </svg>`;
    return (await drawer.draw({ text, scheme: "light" }))?.changesInMs;
  };
  let waits: number | undefined;
  do waits = await nextWaits();
  while (waits === 0);
  expect(waits).toBe(1000);
  await expect.poll(nextWaits).toBe(0);
  drawer.close();
});
