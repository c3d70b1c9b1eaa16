/*
 * Checks that cn knows the theme's own class names, by reading them out of the style sheet itself.
 * A token added there is covered without touching the test.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { cn } from "./class-names.ts";

const tokens = readFileSync(new URL("tokens.css", import.meta.url), "utf8");
/**
 * Matches declarations indented by exactly two spaces and returns what follows the family:
 * "--ui-fg-tertiary:" gives "fg-tertiary" for "ui".
 */
const namesOf = (family: string) =>
  [...tokens.matchAll(new RegExp(`^ {2}--${family}-([\\w-]+):`, "gm"))].map(([, name]) => name ?? "");

test("the later of two colours, shadows or sizes wins, for every token of the style sheet", () => {
  // Guards the loops below, which would pass without checking anything if the pattern stopped
  // matching.
  expect(namesOf("ui").length).toBeGreaterThan(80);
  for (const name of namesOf("ui")) expect(cn("bg-fill", `bg-${name}`)).toBe(`bg-${name}`);
  for (const name of namesOf("shadow")) expect(cn("shadow-none", `shadow-${name}`)).toBe(`shadow-${name}`);
  for (const name of namesOf("animate"))
    expect(cn("animate-none", `animate-${name}`)).toBe(`animate-${name}`);
});

test.each([
  ["text-sm text-fg", "text-meta text-fg-secondary", "text-meta text-fg-secondary"],
  ["rounded-lg z-popup", "rounded-full z-10", "rounded-full z-10"],
  ["bg-card", "shadow-ui-card", "bg-card shadow-ui-card"],
  ["duration-fast", "duration-slow", "duration-slow"],
])("%s with %s", (first, second, joined) => {
  expect(cn(first, second)).toBe(joined);
});
