/*
 * Checks that settling a conflict loses neither version, that copies get names that can be stored,
 * and that an earlier revision can be restored under another path. clash builds the conflict that
 * two of the tests need: it saves a version, replaces it, and then saves another that hasn't seen
 * the replacement. The conflict it returns is a snapshot, so a test can hand in one that the
 * service has settled already.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test, vi } from "vitest";
import "~/pages/api/testing/engine.ts";
import { ConflictSchema } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import type { RepositorySource } from "./branches.ts";
import { conflictCopyName, listConflicts, resolveConflict } from "./conflicts.ts";
import { listNodeHistory } from "./history.ts";
import { fetchFileEntry, resolveNode } from "./nodes.ts";
import { restoreRevision } from "./restore-revision.ts";
import { openFiles } from "./testing/open-files.ts";
import { saveUnseen } from "./testing/save-unseen.ts";
import { readTextFile } from "./text-file.ts";
import { writeTextFile } from "./write-text-file.ts";

const running = testCloud();

/**
 * Alternative 0 is the text that stays at the path, "theirs", and alternative 1 the unseen save,
 * "mine". The callers' keep and copy numbers rely on this order.
 */
async function clash(source: RepositorySource, path: string) {
  await writeTextFile(source, path, "first");
  await writeTextFile(source, path, "theirs");
  await saveUnseen(source, path, "mine");
  const { nodeId, conflicted } = await resolveNode(source, path);
  expect(conflicted).toBe(true);
  return { nodeId, conflict: (await listConflicts(source, nodeId))[0]! };
}

async function textOf(source: RepositorySource, path: string): Promise<string | undefined> {
  return (await readTextFile(source, path))?.text;
}

test("the version that stays may have been saved again since, and the other can still be brought back", async () => {
  const source = await openFiles(running.origin);
  const path = "/Clash/notes.md";
  const { nodeId, conflict } = await clash(source, path);
  // The conflict was read before this save. Keeping 0 must keep what that version has become, not
  // the text it had when the conflict was listed.
  await writeTextFile(source, path, "theirs, corrected");
  await resolveConflict(source, { conflict, keep: 0, folder: "/Clash" });
  expect(await textOf(source, path)).toBe("theirs, corrected");
  expect((await resolveNode(source, path)).conflicted).toBe(false);
  // The same conflict is sent again after it was settled, so the service no longer finds it.
  await expect(resolveConflict(source, { conflict, keep: 1, folder: "/Clash" })).rejects.toThrow(
    "Someone else resolved this conflict. The list shows what remains.",
  );

  const { revisions } = await listNodeHistory(source, path, "");
  // The version that wasn't kept has a revision of its own, which can be restored onto the same
  // node.
  const aside = revisions.find(({ message }) => message.startsWith("Set aside"))!;
  await restoreRevision(source, aside.revisionId, path, nodeId);
  expect(await textOf(source, path)).toBe("mine");
});

test("both versions are kept under names of their own", async () => {
  const source = await openFiles(running.origin);
  const path = "/Copies/notes.md";
  const { conflict } = await clash(source, path);
  // Number 1 is taken beforehand, so the search for a free name has to go on to 2.
  await writeTextFile(source, "/Copies/notes (conflict 1).md", "an earlier copy");
  await resolveConflict(source, { conflict, keep: 0, copy: 1, folder: "/Copies" });
  expect(await textOf(source, path)).toBe("theirs");
  expect(await textOf(source, "/Copies/notes (conflict 2).md")).toBe("mine");
});

test("a deletion that is chosen goes by the file’s name in the history", async () => {
  const source = await openFiles(running.origin);
  const resolve = vi.spyOn(versionClient, "resolveConflicts");
  // The second alternative has no node, which is how a deletion looks, so the name in the message
  // has to come from the first.
  const conflict = create(ConflictSchema, {
    conflictId: "1",
    alternatives: [{ node: { nodeId: "n", name: "notes.md" } }, {}],
  });
  // The conflict is made up: only the request that was sent counts, and a failure is ignored.
  await resolveConflict(source, { conflict, keep: 1, folder: "/" }).catch(() => undefined);
  expect(resolve.mock.calls[0]?.[0].message).toBe("Resolve conflict in notes.md");
});

test("a version comes back though the file was deleted or renamed since", async () => {
  const source = await openFiles(running.origin);
  const brief = "/Kiln & Co/Brief.md";
  const { revisions } = await listNodeHistory(source, brief, "");
  await expect(restoreRevision(source, revisions[0]!.revisionId, "/Kiln & Co/Never.md")).rejects.toThrow(
    "Never.md was not among the files at this revision.",
  );
  const { nodeId } = await resolveNode(source, brief);
  // The path is new, so it is the node id that tells which file of that revision is meant.
  await restoreRevision(source, revisions[0]!.revisionId, "/Kiln & Co/Earlier.md", nodeId);
  const [before, after] = await Promise.all([
    fetchFileEntry(source, brief),
    fetchFileEntry(source, "/Kiln & Co/Earlier.md"),
  ]);
  expect(after.content?.id).toBe(before.content?.id);
});

test.each([
  ["a usual name", "report.pdf", "report (conflict 2).pdf"],
  ["a hidden file", ".env", ".env (conflict 2)"],
  ["a long name", `${"👩‍🎨".repeat(300)}.png`, `${"👩‍🎨".repeat(21)} (conflict 2).png`],
])("a copy of %s can be stored", (_, name, copy) => {
  // The emoji is one character to a reader but 11 bytes in UTF-8. 21 of them and " (conflict
  // 2).png" make 231 + 17 = 248 bytes; a 22nd would make 259.
  expect(conflictCopyName(name, 2)).toBe(copy);
});
