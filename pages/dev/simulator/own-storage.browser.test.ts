import { expect, test } from "vitest";
import { keepOnDisk, readDisk } from "~/pages/base/kept-on-disk.ts";
import { takeOwnStorage } from "./own-storage.ts";

test("a played state finds nothing of what was typed in another, and leaves nothing to the next", async () => {
  keepOnDisk("draft", () => {})(["chat", "Three posters"]);
  await expect.poll(() => readDisk("draft")).toEqual([["chat", "Three posters"]]);
  takeOwnStorage();
  const { readDraft, setDraft } = await import("~/pages/threads/data/drafts.ts");
  setDraft("chat", (text) => `${text}A film`);
  expect(readDraft("chat")).toBe("A film");
  expect(await readDisk("draft")).toEqual([["chat", "Three posters"]]);
});
