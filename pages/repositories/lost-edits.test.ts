/*
 * Checks that unsaved edits from a Space that is gone from the list end up as files in the
 * person's own repository. Each test first passes the Space in a list, so that it is remembered,
 * and then passes a list without it, which sets the carrying off.
 */
import { expect, test, vi } from "vitest";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { carryLostEdits } from "./lost-edits.ts";
import { findNode } from "./nodes.ts";
import { loseAnswers } from "./testing/lose-answers.ts";
import { openFiles } from "./testing/open-files.ts";
import { readTextFile } from "./text-file.ts";
import { hasUnsavedEdit, putUnsavedEdit } from "./unsaved-edits.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();

test("what was typed into a file of a Space that one has left becomes a file of one's own, beside any of its name", async () => {
  const source = await openFiles(cloud.origin);
  const { workspaceId } = source.repository;
  await writeTextFile(source, "/Glazes.md", "My own");
  putUnsavedEdit("kiln:/Notes/Glazes.md", { text: "Half a recipe", admissionId: "first" });
  putUnsavedEdit("elsewhere:/Plan.md", { text: "In another organization", admissionId: "first" });
  const tell = vi.fn<(repositoryId: string) => void>();
  const kiln = { repositoryId: "kiln", name: "Kiln & Co" };
  await carryLostEdits(workspaceId, [kiln], tell);
  // An empty list for another workspace says nothing about this one's Spaces, so the edit has to
  // stay.
  await carryLostEdits("press", [], tell);
  expect(hasUnsavedEdit("kiln:/Notes/Glazes.md")).toBe(true);

  // Two calls at once run one after the other. The second finds the edit dropped and the Space
  // forgotten, which is why there is no "Glazes 3.md" and only one message.
  await Promise.all([carryLostEdits(workspaceId, [], tell), carryLostEdits(workspaceId, [], tell)]);
  expect(hasUnsavedEdit("kiln:/Notes/Glazes.md")).toBe(false);
  // No list has ever named this repository, so its edit isn't touched.
  expect(hasUnsavedEdit("elsewhere:/Plan.md")).toBe(true);
  const texts = ["/Glazes.md", "/Glazes 2.md", "/Glazes 3.md"].map((path) => readTextFile(source, path));
  expect((await Promise.all(texts)).map((read) => read?.text)).toEqual([
    "My own",
    "Half a recipe",
    undefined,
  ]);
  expect(tell.mock.calls.map(([repositoryId]) => repositoryId)).toEqual(["kiln"]);
});

test("it becomes one file, also when nobody hears that it did", async () => {
  const source = await openFiles(cloud.origin);
  const { workspaceId } = source.repository;
  putUnsavedEdit("kiln:/Firing.md", { text: "Slowly", admissionId: "first" });
  const tell = vi.fn<() => void>();
  await carryLostEdits(workspaceId, [{ repositoryId: "kiln", name: "Kiln & Co" }], tell);
  loseAnswers("applyEdits", 4);
  await carryLostEdits(workspaceId, [], tell);
  // The file exists, yet nobody was told: the try broke off between the write and the message, and
  // the edit was kept.
  expect([await findNode(source, "/Firing.md"), tell.mock.calls.length]).toEqual([expect.anything(), 0]);

  await carryLostEdits(workspaceId, [], tell);
  // The retry passes on the admission ids noted while sending, and ends with the same single file
  // instead of a numbered second one.
  expect(await findNode(source, "/Firing 2.md")).toBeUndefined();
  expect([hasUnsavedEdit("kiln:/Firing.md"), tell.mock.calls.length]).toEqual([false, 1]);
});
