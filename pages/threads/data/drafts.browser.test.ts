import { expect, test, vi } from "vitest";
import { keepOnDisk } from "~/pages/base/kept-on-disk.ts";
import { sessionKeys } from "~/pages/base/storage-keys.ts";

test("a page takes from the disk only what its window doesn't know better, and all of it at once", async () => {
  const keep = keepOnDisk("draft", () => {});
  // The page that sent this was gone before the disk had let go of it.
  keep(["chat", "Three posters"], ["task", "Thank you"], ["task.quotes", "> Bare wood"]);
  sessionStorage.setItem(`${sessionKeys.draft}chat`, "");

  const { onDraftChange, readDraft } = await import("./drafts.ts");
  // Whoever acts on the first word of a change would act on half a message.
  const read = vi.fn(() => [readDraft("task"), readDraft("task.quotes")]);
  onDraftChange(read);
  await expect
    .poll(() => read.mock.results.map(({ value }) => value))
    .toEqual([["Thank you", "> Bare wood"]]);
  expect(readDraft("chat")).toBe("");
});
