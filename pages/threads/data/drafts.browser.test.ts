import { expect, test } from "vitest";
import { keepOnDisk } from "~/pages/base/kept-on-disk.ts";
import { sessionKeys } from "~/pages/base/storage-keys.ts";

test("a page takes from the disk only what its window doesn't know better", async () => {
  const keep = keepOnDisk("draft", () => {});
  // The page that sent this was gone before the disk had let go of it.
  keep(["chat", "Three posters"], ["task", "Thank you"]);
  sessionStorage.setItem(`${sessionKeys.draft}chat`, "");

  const { readDraft } = await import("./drafts.ts");
  await expect.poll(() => readDraft("task")).toBe("Thank you");
  expect(readDraft("chat")).toBe("");
});
