/*
 * Checks that a manifest is either read whole or replaced by defaults with a problem to show, that
 * long values are cut rather than refused, and that the size of props is taken from the written
 * text.
 */
import { expect, test } from "vitest";
import { parseKitManifest, propsByteLength } from "./kit-manifest.ts";

/**
 * Matches just the empty text, which means there is no problem.
 */
const none = /^$/;
const shape = /^kit\.json must be one JSON object, such as \{"kind": "character", "description": "…"\}$/;

test.each([
  ["no file", undefined, {}, none],
  ["null", "null", {}, none],
  ["a list", "[]", {}, shape],
  ["half a file", `{"kind": "prop"`, {}, shape],
  ["a number for a text", `{"kind": "prop", "name": 4}`, {}, shape],
  [
    "keys in any case, the last one counts",
    `{"Kind": "Character", "KIND": " Prop "}`,
    { kind: "prop" },
    none,
  ],
  ["an unknown kind", `{"kind": "spaceship"}`, { kind: "other" }, none],
  ["another format", `{"format": 2, "kind": "prop"}`, {}, /^kit\.json: format must be 1$/],
  [
    "an asset outside of the kit",
    `{"assets": [{"path": "../x.png"}]}`,
    {},
    /^kit\.json: asset "\.\.\/x\.png"/,
  ],
  ["an asset from the root", `{"assets": [{"path": "/a.png"}]}`, {}, /^kit\.json: asset "\/a\.png"/],
  ["a use of no kit", `{"uses": [{"kit": "../Harbor"}]}`, {}, /^kit\.json: uses "\.\.\/Harbor"/],
  ["a shared use", `{"uses": [{"kit": "shared:/Kits/Acme.kit"}]}`, {}, none],
  ["a list of props", `{"props": []}`, {}, /^kit\.json: props must be a JSON object$/],
] as const)("%s", (_, text, expected, problem) => {
  // The folder's ending is in capitals here, so the name "Hero" also shows that it is dropped in
  // any case. Rows that expect {} check that the defaults stand.
  const parsed = parseKitManifest("Hero.KIT", text);
  expect(parsed.manifest).toMatchObject({ kind: "other", name: "Hero", description: "", ...expected });
  expect(parsed.problem).toMatch(problem);
});

test("what runs long is cut by whole characters, and told once", () => {
  // Each of these characters takes two UTF-16 units, so cutting by string length would keep 50 of
  // them where 100 are allowed.
  const long = "🏺".repeat(501);
  const { manifest, problem } = parseKitManifest(
    "Hero.kit",
    JSON.stringify({
      name: long,
      assets: Array.from({ length: 600 }, () => ({ path: "a.png", note: long })),
      uses: [{ kit: "../Harbor.kit", note: long }],
      props: { text: "x".repeat(8192) },
    }),
  );
  expect([Array.from(manifest.name).length, manifest.assets.length]).toEqual([100, 500]);
  expect(Array.from(manifest.uses[0]!.note).length).toBe(500);
  // Hundreds of notes are cut, yet the message names that limit once.
  expect(problem).toBe(
    "kit.json runs long, so Zumo cut name to 100 characters, assets to 500, each note to 500 characters, props to nothing, as they are over 8 KiB",
  );
});

test("props are measured as they are written", () => {
  const text = `{"a": {"props": 1}, "name": "props", "props": {}, "PROPS" : { "é": "}\\"" } }`;
  // The nested "props" and the value "props" must not count, and the later "PROPS" wins over the
  // empty one. The extra 1 is for "é", which takes two bytes in UTF-8.
  expect(propsByteLength(text)).toBe(`{ "é": "}\\"" }`.length + 1);
  expect(propsByteLength(`{"name": "props"}`)).toBe(0);
});
