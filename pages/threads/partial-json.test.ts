/*
 * Pins how much parsePartialJson keeps of a text that stops or goes wrong midway: strings keep
 * their readable part, while numbers, literals and keys cut off by the end are dropped.
 */
import { expect, test } from "vitest";
import { parsePartialJson } from "./partial-json.ts";

test.each([
  ['{"text":"How bi', { text: "How bi" }],
  ['{"text":"a\\u00e9\\n\\', { text: "aé\n" }],
  ['{"text":"a\\u00', { text: "a" }],
  ['{"options":["one","tw', { options: ["one", "tw"] }],
  ["[1, 2, ", [1, 2]],
  ['{"a":1,"b":2', { a: 1 }],
  ['{"a":1,"b":tru', { a: 1 }],
  ['{"a":1,"unfini', { a: 1 }],
  ['{"a":{"b":[true,null,-1.5e3]} ,"c":"d"}', { a: { b: [true, null, -1500] }, c: "d" }],
  ['{"a":1 "b":2}', { a: 1 }],
  ["", undefined],
  ["tru", undefined],
])("%s reads as far as it can be trusted", (text, value) => {
  expect(parsePartialJson(text)).toEqual(value);
});

test("keys and depth from outside do no harm", () => {
  const value = parsePartialJson('{"__proto__":{"polluted":true}}') as object;
  expect(Object.getPrototypeOf(value)).toBe(Object.prototype);
  expect(Object.keys(value)).toEqual(["__proto__"]);
  // Arrays open at depths 0 to 63 and the next bracket ends the reading, so 64 pairs remain.
  expect(JSON.stringify(parsePartialJson("[".repeat(100_000)))).toBe("[".repeat(64) + "]".repeat(64));
});
