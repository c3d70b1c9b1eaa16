/*
 * Checks that deletions, moves, restores and new folders end as people were told, even when
 * somebody else acts meanwhile or an answer gets lost. Replacing applyEdits on the file client
 * brings both about: the replacement can write in between, or do the edit and then throw. Once the
 * spy is removed, the same act is asked for again, and the history or the files show whether it
 * was done twice.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, test, vi } from "vitest";
import { RepositoryRole } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { fileClient } from "~/pages/api/clients/file.ts";
import { repositoryClient } from "~/pages/api/clients/repository.ts";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { getMainBranch, type RepositorySource } from "./branches.ts";
import { deleteEntry } from "./delete-entry.ts";
import { commitEdits } from "./edits.ts";
import { createFolder } from "./folders.ts";
import { listNodeHistory } from "./history.ts";
import { moveEntries } from "./moves.ts";
import { findNode, resolveNode } from "./nodes.ts";
import { restoreRevision } from "./restore-revision.ts";
import { openFiles } from "./testing/open-files.ts";
import { writeTextFile } from "./write-text-file.ts";

const cloud = testCloud();

const path = "/Plan.md";
const move = (source: RepositorySource) => moveEntries(source, [{ from: path, to: "/Moodboard/Plan.md" }]);

// A case names what happens after the file was seen, the place where something must still be found
// at the end, and the error that is expected.
test.each<[string, (source: RepositorySource) => Promise<unknown>, place: string, RegExp]>([
  ["moved", move, "/Moodboard/Plan.md", /^Plan.md was moved since you saw it/],
  [
    "moved, and something else has its name",
    async (source) => {
      await move(source);
      // The path is occupied again, but by another node, so a lookup by path alone would take the
      // folder for the file that was seen.
      await createFolder(source, "/", "Plan.md");
    },
    path,
    /^Plan.md changed since you saw it/,
  ],
  [
    "written in the same moment",
    async (source) => {
      const { applyEdits } = fileClient;
      // The write slips in after deleteEntry has compared the file with what was seen and before
      // its edit arrives. The replacement holds for one call, so edits made within it reach the
      // original.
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

test.each([
  ["got lost", lostAnswer()],
  ["couldn't be read", new ConnectError("protocol error: missing message", Code.Internal)],
])(
  "what is asked for again after its answer %s is done once, and anew when somebody has undone it",
  async (_, failure) => {
    const source = await openFiles(cloud.origin);
    await writeTextFile(source, path, "Monday");
    // Taken before the second save, so that restoring it changes the text from "Tuesday" back to
    // "Monday".
    const [first] = (await listNodeHistory(source, path, "")).revisions;
    await writeTextFile(source, path, "Tuesday");
    const restore = () => restoreRevision(source, first!.revisionId, path);
    const make = () => createFolder(source, "/", "Sketches");
    for (const act of [restore, make]) {
      const answers = loseAnswers(failure);
      // The edit has been carried out by now, though its caller sees a failure.
      await expect(act()).rejects.toThrow(failure);
      answers.mockRestore();
      if (act === make) {
        // As a colleague does, of whom this page hasn't heard yet.
        const { nodeId, parentNodeId: parentId, name } = await resolveNode(source, "/Sketches");
        const value = { nodeId, parentId, name, recursive: true };
        await commitEdits(source, "Delete /Sketches", [{ edit: { case: "delete", value } }]);
      }
      // The restore must be recognised as done and add no second revision. The folder must be made
      // anew, since the first one has been deleted.
      await act();
    }
    const { revisions } = await listNodeHistory(source, path, "");
    expect(revisions.filter(({ message }) => message.startsWith("Restore"))).toHaveLength(1);
    expect(await findNode(source, "/Sketches")).toBeDefined();
  },
);

test("what breaks off is done once, too, whatever is saved meanwhile, or later in other files", async () => {
  const source = await openFiles(cloud.origin);
  const { repository } = source;
  const { repositories } = await repositoryClient.listRepositories({ workspaceId: repository.workspaceId });
  // A second repository of the same workspace that may be written to; a save there must not make
  // the retry here forget what was done.
  const { ref } = repositories.find(
    (one) => one.ref?.repoId !== repository.repoId && one.role >= RepositoryRole.WRITER,
  )!;
  const elsewhere = { repository: ref!, branchId: (await getMainBranch(ref!)).branchId };
  const { applyEdits } = fileClient;
  const answers = vi.spyOn(fileClient, "applyEdits").mockImplementation(async (...sent) => {
    const answer = await applyEdits(...sent);
    // Edits with another message are answered as usual, so that a write made from within can
    // finish.
    if (sent[0].context?.message !== "Create Sketches") return answer;
    await writeTextFile(source, path, "Monday");
    throw lostAnswer();
  });
  await expect(createFolder(source, "/", "Sketches")).rejects.toThrow("lost");
  answers.mockRestore();
  await writeTextFile(elsewhere, path, "Monday");
  // Nothing is asserted afterwards: the test passes only if this second try resolves.
  await createFolder(source, "/", "Sketches");
});

test("a file that took the place of one whose deletion or move went unanswered is no older one", async () => {
  const source = await openFiles(cloud.origin);
  const old = "/Old.md";
  for (const one of [path, old]) await writeTextFile(source, one, "Monday");
  const answers = loseAnswers();
  // Waits for both failures, so that neither edit is still under way when the spy is removed.
  const lost = await Promise.allSettled([move(source), deleteEntry(source, old)]);
  expect(lost.map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  answers.mockRestore();

  const { people, repositories } = cloud.cloud.state;
  const repository = repositories.find(({ id }) => id === source.repository.repoId)!;
  // New files appear at both old paths without going through the page's clients, as if somebody
  // else had saved them.
  for (const one of [path, old])
    putFile(cloud.cloud, repository, one, Buffer.from("Tuesday"), { personId: people[0]!.id });
  // The first move did take place, so its file occupies the target. The retry concerns the new
  // file and must fail, not pass for the earlier move.
  await expect(move(source)).rejects.toThrow("There’s already something called Plan.md there.");
  await deleteEntry(source, old);
  expect(await findNode(source, old)).toBeUndefined();
});

/** The service does what is asked, and nobody hears of it. */
function loseAnswers(failure = lostAnswer()) {
  // Taken before spying: looked up inside the replacement, applyEdits would be the replacement
  // itself and call itself without end.
  const { applyEdits } = fileClient;
  return vi.spyOn(fileClient, "applyEdits").mockImplementation(async (...sent) => {
    await applyEdits(...sent);
    throw failure;
  });
}

function lostAnswer(): ConnectError {
  // The last argument is the cause; a TypeError is what fetch rejects with when the network fails.
  return new ConnectError("lost", Code.Unavailable, undefined, undefined, new TypeError());
}
