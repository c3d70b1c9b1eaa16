/*
 * Draws real pictures on a canvas, puts them through `prepareIdentityImage` and decodes the result
 * to measure it. The refusals are told apart by their sentences: a type that isn't accepted, a
 * file one byte over the limit, and bytes that are no picture whatever their type says.
 */
import { expect, test } from "vitest";
import { prepareIdentityImage } from "./prepare-image.ts";

async function picture(width: number, height: number, type = "image/png"): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")!.fillRect(0, 0, width, height);
  return new File([await canvas.convertToBlob({ type })], "picture", { type });
}

// In the last row a scale of 512 / 5000 would leave a height of 0.1, which is held at one pixel.
test.each([
  [4000, 3000, "image/jpeg", 512, 384],
  [300, 200, "image/png", 300, 200],
  [5000, 1, "image/webp", 512, 1],
])("a %i × %i picture of type %s becomes %i × %i", async (width, height, type, newWidth, newHeight) => {
  const png = await prepareIdentityImage(await picture(width, height, type));
  const made = await createImageBitmap(new Blob([png], { type: "image/png" }));
  expect([made.width, made.height]).toEqual([newWidth, newHeight]);
});

test.each([
  [new File([], "a.gif", { type: "image/gif" }), "Choose a PNG, JPEG, or WebP image."],
  [
    new File([new Uint8Array(10_485_761)], "a.png", { type: "image/png" }),
    "Choose an image smaller than 10 MB.",
  ],
  [new File(["nothing"], "a.png", { type: "image/png" }), "This image couldn’t be read. Choose another one."],
])("%s is refused with a sentence", async (file, message) => {
  await expect(prepareIdentityImage(file)).rejects.toThrow(message);
});
