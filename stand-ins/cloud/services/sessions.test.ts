import { expect, test } from "vitest";
import { openChat } from "../testing/chat.ts";
import { testCloud } from "../testing/cloud.ts";

const cloud = testCloud();

test("a message is answered, piece by piece, and logged as it was written", async () => {
  const chat = await openChat(cloud.origin);
  const requestId = await chat.send("Show me some code");
  await chat.answered();

  const [asked, answer] = chat.entries.flatMap(({ body }) => (body.case === "message" ? [body.value] : []));
  expect(asked).toMatchObject({ messageId: requestId, role: "user", text: "Show me some code" });
  const pieces = chat.deltas.filter((delta) => delta.messageId === answer?.messageId);
  expect(pieces.map((piece) => piece.text).join("")).toBe(answer?.text);
  expect(pieces.map((piece) => Number(piece.seq))).toEqual(pieces.map((_, index) => index + 1));
  expect(chat.entries.map((entry) => Number(entry.seq))).toEqual([1, 2, 3]);
  expect(chat.views.at(-1)?.submissions).toEqual([]);
  chat.leave();
});
