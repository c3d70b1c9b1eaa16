/*
 * Checks that a deletion is refused when the file is no longer what the person saw. Each case
 * writes the file, notes what is seen, changes something and then expects both an error for people
 * and an entry that still exists at the given place. The files live in a test cloud.
 */
import { afterEach, expect, test, vi } from "vitest";
import { fileClient } from "~/pages/api/clients/file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import type { RepositorySource } from "./branches.ts";
import { deleteEntry } from "./delete-entry.ts";
import { createFolder } from "./folders.ts";
import { moveEntries } from "./moves.ts";
import { findNode, resolveNode } from "./nodes.ts";
import { openFiles } from "./testing/open-files.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();
afterEach(() => void vi.restoreAllMocks());

const path = "/Plan.md";
const move = (source: RepositorySource) => moveEntries(source, [{ from: path, to: "/Moodboard/Plan.md" }]);

test.each<[string, (source: RepositorySource) => Promise<unknown>, place: string, RegExp]>([
  ["moved", move, "/Moodboard/Plan.md", /^Plan.md was moved since you saw it/],
  [
    "moved, and something else has its name",
    async (source) => {
      await move(source);
      // A folder now has the old name, so the path leads to an entry other than the one seen.
      await createFolder(source, "/", "Plan.md");
    },
    path,
    /^Plan.md changed since you saw it/,
  ],
  [
    "written in the same moment",
    async (source) => {
      // Taken before the spy replaces it, so that the deletion can still go through to the real
      // call. The write slips in after deleteEntry has compared what was seen, which leaves the
      // refusal to the commit.
      const { applyEdits } = fileClient;
      vi.spyOn(fileClient, "applyEdits").mockImplementationOnce(async (...deletion) => {
        await writeTextFile(source, path, "Tuesday");
        return applyEdits(...deletion);
      });
    },
    path,
    /^Plan.md changed since you saw it/,
  ],
])("a file isn’t reported as deleted when it was %s", async (_, change, place, text) => {
  const source = await openFiles(cloud.origin);
  await writeTextFile(source, path, "Monday");
  const seen = await resolveNode(source, path);
  await change(source);
  await expect(deleteEntry(source, path, seen)).rejects.toThrow(text);
  expect(await findNode(source, place)).toBeDefined();
});
