/*
 * Sends one object through encode and decode with the cases that JSON alone would lose or confuse,
 * such as "$" keys, negative zero and a view that starts inside its buffer.
 */
import { expect, test } from "vitest";
import { decode, encode } from "./codec.ts";

test("carries what a structured clone carries, unchanged", () => {
  const value = {
    $typeName: "zumo.files.v1.Entry",
    $: "a key of the format itself",
    size: 2n ** 63n - 1n,
    texts: ["$", "$n5", "$s", "costs $5"],
    ratio: [-0, Number.NaN, Number.POSITIVE_INFINITY, 0.1],
    missing: undefined,
    nothing: null,
    when: new Date(0),
    content: new Uint8Array([1, 2, 3]).subarray(1),
    words: new Uint16Array([1, 65535]),
    raw: new Uint8Array([9]).buffer,
    names: new Map([["a", new Set([1, "b"])]]),
    failure: new TypeError("no"),
  };
  expect(decode(encode(value))).toEqual(value);
  // A Buffer comes back as a plain Uint8Array with the same bytes.
  expect(decode(encode(Buffer.from("ab")))).toEqual(new Uint8Array([97, 98]));
  expect(() => encode({ run: () => 0 })).toThrow("could not be cloned");
});
