import { expect, test } from "vitest";
import { keepOnDisk } from "~/pages/base/kept-on-disk.ts";
import { hasUnsavedWork } from "~/pages/base/unsaved-work.ts";

test("what the disk has holds a person who signs out, and no window", async () => {
  const notes = `${crypto.randomUUID()}:/Notes.md`;
  keepOnDisk("edit", () => {})([notes, JSON.stringify({ text: "Typed before", admissionId: "first" })]);
  const { hasUnsavedEdit, leaveEditsToDisk, putUnsavedEdit } = await import("./unsaved-edits.ts");
  await expect.poll(() => hasUnsavedEdit(notes)).toBe(true);
  expect([holdsWindow(), hasUnsavedWork("person")]).toEqual([false, true]);

  putUnsavedEdit(notes, { text: "Typed on", admissionId: "first" });
  expect(holdsWindow()).toBe(true);
  await leaveEditsToDisk();
  expect([holdsWindow(), hasUnsavedWork("person")]).toEqual([false, true]);

  putUnsavedEdit(notes, { text: "Typed once more", admissionId: "first" });
  expect(holdsWindow()).toBe(true);
});

function holdsWindow(): boolean {
  return !dispatchEvent(new Event("beforeunload", { cancelable: true }));
}
