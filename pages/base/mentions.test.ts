import { expect, test } from "vitest";
import { mediaKindOfPath } from "./media-kinds.ts";
import { formatMentionLink, mentionsToPlainText, parseMentionLink, splitMentions } from "./mentions.ts";
import { findWebAddresses } from "./web-addresses.ts";

test.each([
  ["a label with brackets", { kind: "app", label: "Plan [v2] \\ draft", ref: "plan" }],
  ["a path with a space and parentheses", { kind: "file", label: "a", ref: "/Notes (old)/été 1.md" }],
] as const)("%s survives writing and reading", (_, mention) => {
  const text = `See ${formatMentionLink(mention)}.`;
  expect(splitMentions(text)).toEqual(["See ", mention, "."]);
});

test("a label is cut to 200 characters, and its control characters become spaces", () => {
  const [mention] = splitMentions(formatMentionLink({ kind: "skill", label: "😀\n".repeat(125), ref: "x" }));
  expect(mention).toMatchObject({ label: "😀 ".repeat(100).trim() });
});

test.each([
  ["a broken encoding", "[a](file:%E0%A4%A)"],
  ["a blank label", "[  ](skill:a)"],
  ["another scheme", "[a](https:a)"],
  ["a reference with a space", "[a](file:a b)"],
])("%s stays text", (_, text) => {
  expect(splitMentions(text)).toEqual([text]);
  const [, label, href] = /^\[(.*)\]\((.*)\)$/.exec(text)!;
  expect(parseMentionLink(href!, label!)).toBeUndefined();
});

test("plain words name a skill by its command and other things by their label", () => {
  expect(mentionsToPlainText("Run [Tidy up](skill:tidy-up) on [Notes](file:/a.md)")).toBe(
    "Run /tidy-up on @Notes",
  );
});

test.each([
  ["Write to ann@example.com now", []],
  ["(see https://a.test/x_(y)).", ["https://a.test/x_(y"]],
  ["On Example.com. Then www.a-b.io/docs?q=1, ok", ["https://Example.com", "https://www.a-b.io/docs?q=1"]],
  ["example.common and example.com.xyz", []],
  ['HTTP://a.test"b', ["HTTP://a.test"]],
])("the addresses in %s", (text, hrefs) => {
  const found = findWebAddresses(text);
  expect(found.map(({ href }) => href)).toEqual(hrefs);
  for (const { from, to, href } of found) expect(href.endsWith(text.slice(from, to))).toBe(true);
});

test.each([
  ["a/B.JPG", "image"],
  ["clip.mov", "video"],
  ["motion/intro/index.html", "video"],
  ["emotion/intro/index.html", "file"],
  ["site/index.html", "file"],
])("%s is of the kind %s", (path, kind) => {
  expect(mediaKindOfPath(path)).toBe(kind);
});
