/*
 * Stores a draft before it imports the reply code, so that the draft counts as left from earlier,
 * and checks that the reply follows it as a paragraph of its own.
 */
import { expect, test } from "vitest";
import { keepOnDisk } from "~/pages/base/kept-on-disk.ts";

test("a reply joins what an earlier window left unsent in its chat", async () => {
  const [workspace, chat] = [crypto.randomUUID(), crypto.randomUUID()];
  const keep = keepOnDisk("draft", () => {});
  keep([`${workspace}.${chat}`, "Three posters"]);

  const { keepReply } = await import("./unsent-reply.ts");
  await keepReply(`zumo://w/${workspace}/chat/${chat}`, "Thank you");
  const { readDraft } = await import("~/pages/threads/data/drafts.ts");
  expect(readDraft(`${workspace}.${chat}`)).toBe("Three posters\n\nThank you");
});
