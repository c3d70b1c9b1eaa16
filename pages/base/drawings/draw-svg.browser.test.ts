import { expect, test } from "vitest";
import { drawSvg } from "./draw-svg.ts";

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
