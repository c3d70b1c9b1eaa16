import { expect, test } from "vitest";
import { skillAuthorText } from "./skill-author.ts";

const members = [{ userId: "b-2", name: "  Jonas Berg " }];

test.each([
  ["a1", "By you"],
  ["b2", "By Jonas"],
  ["c3", ""],
  ["", ""],
])("the author %j", (authorId, text) => {
  expect(skillAuthorText(authorId, "a-1", members)).toBe(text);
  expect(skillAuthorText("", "", members)).toBe("");
});
