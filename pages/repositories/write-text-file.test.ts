import { expect, test } from "vitest";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { moveEntries } from "./moves.ts";
import { findNode } from "./nodes.ts";
import { openFiles } from "./testing/open-files.ts";
import { readTextFile } from "./text-file.ts";
import { writeTextFile } from "./write-text-file.ts";

const running = testCloud();

test("a text is written with the folders it lacks, and never over what somebody else wrote", async () => {
  const source = await openFiles(running.origin);
  const path = "/Skills/tidy-up/notes/SKILL.md";
  const admissionId = await writeTextFile(source, path, "first", "");
  await expect(writeTextFile(source, path, "late", "")).rejects.toThrow(/^SKILL.md changed since/);
  await writeTextFile(source, path, "second", admissionId);
  expect(await readTextFile(source, path)).toMatchObject({ text: "second" });
  await expect(writeTextFile(source, `${path}/more.md`, "x")).rejects.toThrow(`${path} is not a folder.`);
});

test("a file whose folder somebody has renamed is saved where it is, and the old folder doesn’t come back", async () => {
  const source = await openFiles(running.origin);
  const path = "/Film/Notes.md";
  await writeTextFile(source, path, "One", "");
  const { admissionId, nodeId } = (await readTextFile(source, path))!;
  await moveEntries(source, [{ from: "/Film", to: "/Movie" }]);
  await expect(writeTextFile(source, path, "Two", admissionId)).rejects.toThrow(/^Notes.md changed since/);
  await writeTextFile(source, path, "Two", admissionId, { nodeId });
  expect(await readTextFile(source, "/Movie/Notes.md")).toMatchObject({ text: "Two" });
  expect(await findNode(source, "/Film")).toBeUndefined();
});
