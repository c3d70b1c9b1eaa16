/*
 * Checks the order, the limits and the removal of doubles in the mention menu's lists, by calling
 * the two pure list builders with small fixtures.
 */
import { expect, test } from "vitest";
import { fileItems, skillItems } from "./mention-menu-items.ts";

const named = ["intro", "hero.png", "Old hero.png", "sky.png", "sea.png"].map((title) => ({
  title,
  path: `/shots/${title}`,
  meta: "Image",
}));
const apps = ["Shot list", "Hero board"].map((name) => ({
  id: name,
  name,
  folder: `apps/${name}`,
  icon: "",
}));
/**
 * One file the chat has already shown, one folder and one new file: only the last may appear under
 * Files.
 */
const found = [
  { path: "/shots/hero.png", directory: false },
  { path: "/heroes", directory: true },
  { path: "/hero.txt", directory: false },
];

test("what the chat has shown comes first, then apps, then other files, each thing once", () => {
  const titles = (query: string, files = found) =>
    fileItems(query, named, apps, files).map(
      ({ group, mention, meta }) => `${group}: ${mention.label}, ${meta}`,
    );
  expect(titles("hero")).toEqual([
    "In this chat: hero.png, Image",
    "In this chat: Old hero.png, Image",
    "Apps: Hero board, App · apps/Hero board",
    "Files: hero.txt, Finder",
  ]);
  // Without a query, four of the five named files stay, both apps fit, and no files were passed.
  expect(titles("", [])).toHaveLength(4 + 2);
  expect(fileItems("hero", named, [], [])[0]?.mention.ref).toBe("shots/hero.png");
});

test("a skill that begins with the typed letters comes before one that only holds them", () => {
  const skill = (name: string) => ({
    name,
    description: `About ${name}`,
    prompts: [],
    $typeName: "" as never,
  });
  // "storyboard" and "stills" begin with "st", "restyle" only holds it, and "music" drops out.
  // Names from the second list carry no description.
  const items = skillItems("st", {
    skills: [skill("restyle"), skill("storyboard")],
    more: ["stills", "music"],
  });
  expect(items.map(({ mention, about }) => [mention.ref, about])).toEqual([
    ["storyboard", "About storyboard"],
    ["stills", undefined],
    ["restyle", "About restyle"],
  ]);
});
