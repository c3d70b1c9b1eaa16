/*
 * Pins down how a skill's name is read from the block between the "---" lines at the top of its
 * instructions, and how one is written into it.
 */
import { expect, test } from "vitest";
import { setSkillFrontMatterName, skillFrontMatterName } from "./front-matter.ts";

// An empty result stands for no usable name. The first name line decides, so "My Tool" isn't
// passed over for "other", and a block must be closed and start at the very first character.
test.each([
  ["---\nabout: x\nname: 'my-tool'  \n---\n", "my-tool"],
  ["---\r\nname: my-tool\r\n---", "my-tool"],
  ["---\nname: My Tool\nname: other\n---\n", ""],
  ["\u{FEFF}---\nname: my-tool\n---\n", ""],
  ["---\nabout: x\n---\nname: later\n", ""],
  ["---\nname: open", ""],
  ["name: my-tool", ""],
])("the name in %j", (text, name) => {
  expect(skillFrontMatterName(text)).toBe(name);
});

// A million spaces would make a backtracking pattern run far too long, so this guards the time as
// much as the result.
test("a row of spaces beside the name may have any length", () => {
  const spaces = " ".repeat(1_000_000);
  expect(skillFrontMatterName(`---\nname:${spaces}my-tool${spaces}\n---\n`)).toBe("my-tool");
  expect(skillFrontMatterName(`---\nname: my${spaces}tool\n---\n`)).toBe("");
});

// An old name is replaced where it stands, and a missing one goes first with the block's own line
// ending. Text without a block of facts keeps its content, but loses a leading byte order mark.
test.each([
  ["an old name", '---\nabout: x\n"name" : old\n---\nHi', "---\nabout: x\nname: new\n---\nHi"],
  [
    "no name",
    "\u{FEFF}---\r\n# Facts\r\nabout: x\r\n---",
    "---\r\nname: new\r\n# Facts\r\nabout: x\r\n---\n",
  ],
  ["no facts", "---\n---\n", "---\nname: new\n---\n"],
  ["a plain sentence first", "---\nHello there.\nname: old\n---\n", "---\nHello there.\nname: old\n---\n"],
  ["no block", "\u{FEFF}# Title\nname: old\n", "# Title\nname: old\n"],
])("names instructions with %s", (_, text, named) => {
  expect(setSkillFrontMatterName(text, "new")).toBe(named);
});
