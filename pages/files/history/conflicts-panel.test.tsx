/*
 * Tests the conflicts panel against a played service: the client methods are replaced by spies,
 * while the panel, its hook and the query cache run as they are. `show` sets up the service,
 * renders the panel for node `a` and hands back the spies for the resolve call and for the message
 * to the parent. The tests differ in the conflicts they start with, and check what the screen says
 * or what reached the service.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { ConflictKind, EditOutcome } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import {
  type ConflictSchema,
  GetConflictsResponseSchema,
  IssueRetryScopeResponseSchema,
  ResolveConflictsResponseSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { repositoryClient } from "~/pages/api/clients/repository.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { ConflictsPanel } from "./conflicts-panel.tsx";

type ConflictFacts = MessageInitShape<typeof ConflictSchema>;

const source = { repository: { workspaceId: "w", repoId: "r" }, branchId: "main" };
const version = (nodeId: string) => ({ node: { nodeId, name: "a.png" } });
/**
 * A version without a node, which the panel shows as "Deleted".
 */
const deletion = {};

/** Plays a service with these conflicts, by the file they are about. */
function show(conflicts: Readonly<Record<string, readonly ConflictFacts[]>>, canResolve = true) {
  // The conflicts still open, by node. Reading and resolving share this map, so a read after a
  // successful resolution finds none.
  const left = new Map(Object.entries(conflicts));
  vi.spyOn(repositoryClient, "issueRetryScope").mockResolvedValue(create(IssueRetryScopeResponseSchema));
  vi.spyOn(versionClient, "getConflicts").mockImplementation(async ({ nodeId = "" }) =>
    create(GetConflictsResponseSchema, { conflicts: [...(left.get(nodeId) ?? [])] }),
  );
  const resolve = vi
    .spyOn(versionClient, "resolveConflicts")
    .mockImplementation(async ({ resolutions = [] }) => {
      const settled = new Set(resolutions.map(({ conflictId }) => conflictId));
      // Refuses a resolution that leaves a conflict open on a node other than `a`. In the first
      // test, settling `name` alone leaves `1` and `2` on `b`, so the call fails before anything
      // is cleared; with all three settled it goes through.
      for (const [nodeId, own] of left) {
        const rest = own.filter(({ conflictId }) => !settled.has(conflictId));
        if (nodeId !== "a" && rest.length > 0)
          throw new ConnectError("CONTENT_CONFLICT: others remain", Code.FailedPrecondition);
      }
      left.clear();
      return create(ResolveConflictsResponseSchema, { result: { outcome: EditOutcome.COMMITTED } });
    });
  const told = vi.fn();
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ConflictsPanel
        source={source}
        file={placeholderFileEntry("w", "/a.png")}
        nodeId="a"
        canResolve={canResolve}
        onResolved={told}
      />
    </QueryClientProvider>,
  );
  return { resolve, told };
}

test("a version with conflicts of its own goes only together with them", async () => {
  const { resolve, told } = show({
    a: [
      { conflictId: "name", kind: ConflictKind.NAME_COLLISION, alternatives: [version("a"), version("b")] },
    ],
    b: ["1", "2"].map((conflictId) => ({
      conflictId,
      kind: ConflictKind.DELETE_EDIT,
      alternatives: [version("b"), deletion],
    })),
  });
  // These facts leave out `projected`, so it is 0 and the first version, node `a`, counts as shown
  // now.
  await userEvent.click(await screen.findByRole("button", { name: /^Keep this version.*shown now$/ }));
  const notice = await screen.findByRole("group", { name: "The other version" });
  expect(document.activeElement).toBe(notice);
  await screen.findByText("Deleted in one place and changed in another (2 times)");
  await userEvent.click(screen.getByRole("button", { name: "Remove it too" }));
  await screen.findByText(
    "Resolved · Kept the chosen version, and resolved the other version's conflicts with it",
  );
  // The last call is the one from the notice. Alternative 1 of `1` and `2` is the deletion, so `b`
  // goes, while alternative 0 of `name` keeps `a`.
  expect(resolve.mock.lastCall?.[0].resolutions).toMatchObject([
    { conflictId: "1", chooseAlternative: 1 },
    { conflictId: "2", chooseAlternative: 1 },
    { conflictId: "name", chooseAlternative: 0 },
  ]);
  expect(told).toHaveBeenCalledWith(expect.stringMatching(/^Resolved the conflict in a\.png\. Kept/));
});

/**
 * Two conflicts on one node are what blocks its deletion. With `projected` at -1, the first one
 * marks no version as shown now.
 */
const severalConflicts: readonly ConflictFacts[] = [
  { conflictId: "1", kind: ConflictKind.CONTENT, projected: -1, alternatives: [version("a"), version("a")] },
  { conflictId: "2", kind: ConflictKind.DELETE_EDIT, alternatives: [version("a"), deletion] },
];

test("a file with several conflicts can't be deleted by settling one of them", async () => {
  const { resolve } = show({ a: severalConflicts });
  await screen.findByText("To delete it, resolve this file's other conflicts first.");
  // The blocked button is still drawn under its full name, so the click finds it and must lead to
  // no call.
  await userEvent.click(screen.getByRole("button", { name: "Delete file: deleted" }));
  expect(resolve).not.toHaveBeenCalled();
});

test("who can't edit the file sees its versions and chooses none", async () => {
  show({ a: severalConflicts }, false);
  await screen.findByText("Only people who can edit these files can choose.");
  // Versions are drawn without buttons here, not with disabled ones.
  expect(screen.queryAllByRole("button")).toEqual([]);
});
