/*
 * Checks what `useInvitations` does when accepting fails, with the clients replaced by spies and a
 * real query client around the hook. Each row sets the first failure and the organizations listed
 * afterwards, then expects either entry into a workspace or a withdrawn invitation.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import {
  ListOrganizationsResponseSchema,
  PendingInvitationSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import {
  ListWorkspacesResponseSchema,
  SelectWorkspaceResponseSchema,
} from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { useInvitations } from "./use-invitations.ts";

/**
 * The answer for an invitation that no longer exists.
 */
const gone = new ConnectError("", Code.NotFound, { "x-request-id": "1" });
/**
 * A request that never got its answer: `fetch` rejects with a `TypeError` on network failure, here
 * given as the cause.
 */
const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError());

// Columns: name, first failure, organizations listed, workspace expected to open, ids expected as
// withdrawn.
test.each([
  ["accepted before the answer got lost leads into its organization", lost, [{ id: "harbor" }], "press", []],
  ["accepted on another device leads there as well", gone, [{ id: "harbor" }], "press", []],
  ["withdrawn is told as withdrawn", gone, [], undefined, ["invitation"]],
])("an invitation that was %s", async (_, firstFailure, organizations, opened, withdrawn) => {
  const invitation = create(PendingInvitationSchema, { id: "invitation", organizationId: "harbor" });
  // Only the first attempt fails as the row says; later ones find nothing. The lost answer thus
  // runs through a repeat, then `NotFound`, then the lookup of the joined organization.
  vi.spyOn(organizationClient, "acceptInvitation")
    .mockRejectedValueOnce(firstFailure)
    .mockRejectedValue(gone);
  const select = vi
    .spyOn(workspaceClient, "selectWorkspace")
    .mockResolvedValue(create(SelectWorkspaceResponseSchema));
  vi.spyOn(organizationClient, "listOrganizations").mockResolvedValue(
    create(ListOrganizationsResponseSchema, { organizations }),
  );
  // The workspace is listed in the withdrawn case too, so that row shows that membership of the
  // organization decides, not the workspace list.
  vi.spyOn(workspaceClient, "listWorkspaces").mockResolvedValue(
    create(ListWorkspacesResponseSchema, { workspaces: [{ id: "press", organizationId: "harbor" }] }),
  );
  const cache = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useInvitations(), { wrapper });
  // A rejection becomes undefined, so one expectation serves both outcomes.
  const answer = await act(() => result.current.accept.mutateAsync(invitation).catch(() => undefined));
  expect(answer?.workspaceId).toBe(opened);
  // When no workspace was selected, `lastCall` is undefined and matches the withdrawn row.
  expect(select.mock.lastCall?.[0].workspaceId).toBe(opened);
  await waitFor(() => expect(result.current.withdrawn.map(({ id }) => id)).toEqual(withdrawn));
});
