/*
 * Pins down by example how paths are taken apart, joined and numbered, and which paths count as a
 * skill, its manifest or something inside it.
 */
import { expect, test } from "vitest";
import { baseName, joinPath, numberedName, parentPath } from "./path-names.ts";
import { isInsideSkill, isSkillFolderPath, isSkillManifestPath, skillOfPath } from "./skill-paths.ts";

// The root has an empty name, and joining "/" with "" still gives "/".
test.each([
  ["/", "/", ""],
  ["/a", "/", "a"],
  ["/a/b.png", "/a", "b.png"],
])("the parts of %s make it up again", (path, folder, name) => {
  expect([parentPath(path), baseName(path)]).toEqual([folder, name]);
  expect(joinPath(folder, name)).toBe(path);
});

test.each([
  ["clip.mov", 2, "clip 2.mov"],
  ["clip.mov", 1, "clip.mov"],
  [".env", 2, ".env 2"],
  ["notes", 3, "notes 3"],
])("%s numbered %i", (name, number, expected) => {
  expect(numberedName(name, number)).toBe(expected);
});

// The flags stand for folder, manifest and inside, in that order. A skill's own folder isn't
// inside itself, its manifest is, and a "skills" folder further down doesn't count.
test.each([
  ["/Skills/film", { skill: "/Skills/film", name: "film" }, true, false, false],
  ["/skills/film/SKILL.md", { skill: "/skills/film", name: "film" }, false, true, true],
  ["skills/film/notes/a.md", { skill: "/skills/film", name: "film" }, false, false, true],
  ["/skills/film.zip", undefined, false, false, false],
  ["/work/skills/film", undefined, false, false, false],
])("what %s is to a skill", (path, skill, isFolder, isManifest, isInside) => {
  expect(skillOfPath(path)).toEqual(skill);
  expect([isSkillFolderPath(path), isSkillManifestPath(path), isInsideSkill(path)]).toEqual([
    isFolder,
    isManifest,
    isInside,
  ]);
});
