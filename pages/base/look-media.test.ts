import { expect, test } from "vitest";
import { lookMedia } from "./look-media.ts";

test.each([
  ["coral", "", /\/[\da-f]{64}\/coral-avatar\.webp$/],
  ["gone", "", /\/[\da-f]{64}\/zumo-avatar\.webp$/],
  ["custom", "", /zumo-avatar\.webp$/],
  ["custom", "#4a9c69", /\/looks\/4a9c69\.avatar\.webp$/],
])("the avatar of the look %s %s", (id, color, address) => {
  expect(lookMedia(id, color).avatar).toMatch(address);
});
