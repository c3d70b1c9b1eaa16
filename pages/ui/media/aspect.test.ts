import { expect, test } from "vitest";
import { aspectOf, chatAspect } from "./aspect.ts";

test.each([
  [1920, 1080, "16:9", "16:9"],
  [1080, 1350, "4:5", "4:5"],
  [1000, 333, "1000:333", "16:9"],
  [100, 300, "100:300", "9:16"],
  [0, 500, "16:9", "16:9"],
])("a picture of %i × %i has the shape %s, and %s in a chat", (width, height, shape, inChat) => {
  expect(aspectOf(width, height)).toBe(shape);
  expect(chatAspect(aspectOf(width, height))).toBe(inChat);
});
