/*
 * Feeds hand-built client frames through an in-memory stream, two before a listener exists and one
 * after.
 */
import { IncomingMessage } from "node:http";
import { Socket } from "node:net";
import { Duplex } from "node:stream";
import { expect, test } from "vitest";
import { WebSocket } from "./web-socket.ts";

test("what a document says before the app listens is heard, in its order", async () => {
  const wire = new Duplex({ read() {}, write: (_chunk, _encoding, done) => done() });
  const socket = new WebSocket(new IncomingMessage(new Socket()), wire);
  // "title" starts with the bytes 130 and 133. Words must stay under 126 bytes to fit this short
  // form of length.
  const say = async (word: string) => {
    // Final, binary and masked with zeros.
    wire.push(Buffer.from([130, 128 | word.length, 0, 0, 0, 0, ...Buffer.from(word)]));
    await new Promise(setImmediate);
  };
  await say("connect");
  await say("title");
  const heard: string[] = [];
  socket.listen((message) => heard.push(message.toString()));
  await say("focus");
  expect(heard).toEqual(["connect", "title", "focus"]);
});
