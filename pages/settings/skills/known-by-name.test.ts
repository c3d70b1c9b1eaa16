import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { ListSkillsResponseSchema } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { knownByNameText, skillsKnownByNameOnly } from "./known-by-name.ts";

const numbered = (letter: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${letter}${String(index).padStart(2, "0")}`);
const listing = (names: readonly string[], invalid: readonly string[] = []) =>
  create(ListSkillsResponseSchema, {
    skills: names.map((name) => ({ name })),
    diagnostics: invalid.map((name) => ({ code: "invalid_skill", path: `/Skills/${name}/SKILL.md` })),
  });

test.each([
  ["all that fit", [listing(numbered("a", 32))], []],
  ["the last of too many", [listing(numbered("a", 34).toReversed())], ["a32", "a33"]],
  ["those of the later place", [listing(numbered("a", 20)), listing(numbered("b", 14))], ["b12", "b13"]],
  ["a name once", [listing(["a00", "x"]), listing(numbered("a", 33))], ["a31", "a32"]],
  ["places taken by unreadable ones", [listing(numbered("b", 32), ["a"])], ["b31"]],
  ["the order of folders", [listing([...numbered("a", 31), "b", "b-1"])], ["b"]],
  ["nothing while a place loads", [listing(numbered("a", 40)), undefined], []],
])("a chat knows by name only: %s", (_, listings, names) => {
  expect(skillsKnownByNameOnly(listings)).toEqual(names);
});

test.each([
  [
    ["a"],
    "Your chats can’t keep all these skills in mind. One is known by name only: a. Name it with / to be sure it’s used.",
  ],
  [
    ["a", "b", "c", "d", "e"],
    "Your chats can’t keep all these skills in mind. 5 are known by name only: a, b, c and 2 more. Name one with / to be sure it’s used.",
  ],
])("says so of %j", (names, text) => {
  expect(knownByNameText("Your chats", names)).toBe(text);
});
