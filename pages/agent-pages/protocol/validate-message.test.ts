import { expect, test } from "vitest";
import { validateFrameMessage } from "./validate-message.ts";

const message = (method: string, params: unknown, id?: unknown) => ({
  jsonrpc: "2.0",
  method,
  params,
  ...(id !== undefined && { id }),
});
const circle: Record<string, unknown> = {};
circle["self"] = circle;

const nested = (levels: number): unknown => (levels > 0 ? { a: nested(levels - 1) } : 1);

/** The JSON of `message("ui/size", {height, pad})` takes as many bytes as asked for. */
const ofBytes = (bytes: number, letter = "a") => {
  const empty = JSON.stringify(message("ui/size", { height: 1, pad: "" })).length;
  return message("ui/size", { height: 1, pad: letter.repeat(bytes - empty) });
};

test.each<[string, unknown, string, number, unknown]>([
  ["a text", "hello", "not a JSON-RPC message", -32600, undefined],
  ["a list", [message("zumo.ask", { text: "a" }, 1)], "not a JSON-RPC message", -32600, undefined],
  ["a circle", message("zumo.save", { value: circle }, 1), "its params aren't JSON", -32602, 1],
  ["a big integer", message("zumo.save", { value: 1n }, 1), "its params aren't JSON", -32602, 1],
  ["one byte too many", ofBytes(65_537), "larger than 64 KiB", -32600, undefined],
  ["too many bytes in few letters", ofBytes(40_000, "é"), "larger than 64 KiB", -32600, undefined],
  ["no version", { method: "zumo.ask", id: 1 }, "not a JSON-RPC 2.0 message", -32600, 1],
  ["a list of params", message("zumo.read", ["a"], "x"), "params must be an object", -32602, "x"],
  ["a size with an id", message("ui/size", { height: 1 }, null), "ui/size takes a height", -32602, undefined],
  ["an endless size", message("ui/size", { height: Infinity }), "ui/size takes a height", -32602, undefined],
  ["a scroll above the top", message("ui/scroll", { y: -1 }), "ui/scroll takes a y", -32602, undefined],
  ["an escape with a reason", message("ui/escape", { x: 1 }), "ui/escape takes nothing", -32602, undefined],
  ["a motion call", message("motion/ready", {}, 1), "motion/ready is a notification", -32600, undefined],
  ["an unknown call", message("zumo.fetch", {}, 1), "zumo.fetch is not in the bridge", -32601, 1],
  ["an inherited name", message("constructor", {}, 1), "constructor is not in the bridge", -32601, 1],
  ["a story", message("a".repeat(900), {}, 1), `${"a".repeat(64)} is not in the bridge`, -32601, 1],
  ["a call without an id", message("zumo.ask", { text: "a" }), "zumo.ask needs an id", -32600, undefined],
  [
    "an id of 65 letters",
    message("zumo.ask", { text: "a" }, "x".repeat(65)),
    "zumo.ask needs an id",
    -32600,
    undefined,
  ],
  ...["/a", "a//b", "a/../b", "./a", "a\\b", "c:a", "a\0", "", "a/"].map(
    (path): [string, unknown, string, number, unknown] => [
      `the path ${JSON.stringify(path)}`,
      message("zumo.read", { path }, 1),
      "zumo.read takes a path in the working tree",
      -32602,
      1,
    ],
  ),
  [
    "an answer without a value",
    message("zumo.answer", { text: "yes" }, 1),
    "zumo.answer takes a value and an optional text",
    -32602,
    1,
  ],
  [
    "one key too many",
    message("zumo.answer", { value: 1, questionId: "q" }, 1),
    "zumo.answer takes a value and an optional text",
    -32602,
    1,
  ],
  [
    "a blank text",
    message("zumo.ask", { text: " \u200B\u2800" }, 1),
    "zumo.ask takes a text of up to 8,000 characters",
    -32602,
    1,
  ],
  ["an unknown use", message("ui/use", { use: "busy" }), "ui/use takes a use", -32602, undefined],
  [
    "a large value",
    message("zumo.submit", { value: "a".repeat(32_767), text: "a" }, 1),
    "its value is larger than 32 KiB",
    -32602,
    1,
  ],
  [
    "a value of boxes in boxes",
    message("zumo.save", { value: nested(33) }, 1),
    "its value is nested too deep",
    -32602,
    1,
  ],
])("refuses %s", (_, data, text, code, id) => {
  expect(validateFrameMessage(data)).toEqual({ kind: "refusal", text, code, id });
});

test.each([
  [message("ui/size", { height: 12.5 }), { kind: "size", height: 12.5 }],
  [ofBytes(65_536), { kind: "size", height: 1 }],
  [
    message("zumo.answer", { value: nested(32) }, 1),
    { kind: "call", call: { id: 1, method: "zumo.answer", params: { value: nested(32) } } },
  ],
  [message("motion/key", { key: "k" }), { kind: "motion", method: "motion/key", params: { key: "k" } }],
  [
    message("zumo.answer", { value: null }, 1),
    { kind: "call", call: { id: 1, method: "zumo.answer", params: { value: null } } },
  ],
  [
    message("zumo.save", { value: { at: new Map([["a", 1]]) } }, ""),
    { kind: "call", call: { id: "", method: "zumo.save", params: { value: { at: {} } } } },
  ],
])("takes %j", (data, verdict) => {
  expect(validateFrameMessage(data)).toEqual(verdict);
});
