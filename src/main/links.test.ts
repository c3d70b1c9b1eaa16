import { expect, test } from "vitest";
import { acceptsLink } from "./links.ts";

test.each([
  ["ZUMO://chat/1", true],
  ["zmfs://file", true],
  ["zumo-dev://chat", true],
  ["https://zumo.example", false],
  ["zumo:chat", false],
  [`zumo://${"x".repeat(4089)}`, true],
  [`zumo://${"x".repeat(4088)}é`, false],
])("the app takes %.20s…: %s", (link, accepted) => {
  expect(acceptsLink(link, "zumo-dev")).toBe(accepted);
});
