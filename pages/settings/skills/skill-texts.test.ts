/*
 * Pins down how a skill's texts are cut for the screen and how a typed name becomes a slug.
 */
import { expect, test } from "vitest";
import { firstBulletItems, firstSentence, skillBody, skillSlug, stripFrontMatter } from "./skill-texts.ts";

// The second case guards indentation: blank lines after the title go, but the four spaces that
// make "npm start" code must stay.
test.each([
  ["facts and a title", "---\r\nname: a\r\n---\r\n\r\n# Title\r\n\r\nDo this.\r\n", "Do this.\n"],
  ["code right after the title", "# Title\n\n  \n    npm start\n", "    npm start\n"],
  ["a title later on", "Do this.\n\n# Then\n", "Do this.\n\n# Then\n"],
  ["a smaller heading first", "## Steps\n", "## Steps\n"],
  ["nothing but a title", "# Title", ""],
])("the body of instructions with %s", (_, text, body) => {
  expect(skillBody(text)).toBe(body);
});

// The closing line has to be exactly "---". Without one the text comes back untouched, its \r\n
// included.
test("facts that never end are text", () => {
  const text = "---\r\nname: a\r\n--- and so on";
  expect(stripFrontMatter(text)).toBe(text);
});

// A dot ends a sentence just before white space or the end, so "v1.2" doesn't.
test.each([
  ["Cuts v1.2 films. Then rests.", "Cuts v1.2 films."],
  ["Ready?\nYes.", "Ready?"],
  ["No end", "No end"],
])("the first sentence of %j", (text, sentence) => {
  expect(firstSentence(text)).toBe(sentence);
});

// "-" and "-not" lack the space and text of an item, and "four" falls to the limit of three.
test("the first three items of a list", () => {
  expect(firstBulletItems("Try:\n- one  \n  * two\n-\n-not\n- three\n- four")).toEqual([
    "one",
    "two",
    "three",
  ]);
});

test("a name typed as a skill's", () => {
  expect(skillSlug("Café Menu — Spring!")).toBe("cafe-menu-spring-");
  expect(skillSlug("x".repeat(80))).toHaveLength(64);
});
