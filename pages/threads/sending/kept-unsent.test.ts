import { expect, test } from "vitest";
import { parseSent } from "./kept-unsent.ts";

test("what can't be read of one message takes neither its words nor another message along", () => {
  const message = {
    text: "Hello",
    typed: "Hello",
    taskId: "",
    state: "sending",
    attachments: [],
    quotes: [],
  };
  const stored = [
    { ...message, requestId: "plain", annotations: [] },
    { ...message, requestId: "newer notes", annotations: [{ path: "cup.png", mood: "calm" }] },
    { ...message, requestId: "damaged notes", annotations: [{ path: 7 }] },
    { requestId: "no text" },
  ];
  const read = parseSent(JSON.stringify(stored));
  expect(read.map(({ requestId, annotations }) => [requestId, annotations.length])).toEqual([
    ["plain", 0],
    ["newer notes", 1],
    ["damaged notes", 0],
  ]);
});
