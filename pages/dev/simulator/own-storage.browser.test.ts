/*
 * Checks both directions of the separation: old text on disk stays out of the played state, and
 * its new draft stays off the disk.
 */
import { expect, test } from "vitest";
import { keepOnDisk, readDisk } from "~/pages/base/kept-on-disk.ts";
import { takeOwnStorage } from "./own-storage.ts";

test("a played state finds nothing of what was typed in another, and leaves nothing to the next", async () => {
  // Tests of other files may have left texts there, too.
  const kept = async () => (await readDisk("draft")).filter(([key]) => key === "played");
  keepOnDisk("draft", () => {})(["played", "Three posters"]);
  await expect.poll(kept).toEqual([["played", "Three posters"]]);
  takeOwnStorage();
  // A static import would be evaluated before takeOwnStorage runs; loaded here, the module finds
  // the replaced storage.
  const { readDraft, setDraft } = await import("~/pages/threads/data/drafts.ts");
  setDraft("played", (text) => `${text}A film`);
  expect(readDraft("played")).toBe("A film");
  expect(await kept()).toEqual([["played", "Three posters"]]);
});
