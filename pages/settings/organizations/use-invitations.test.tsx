import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import {
  ListOrganizationsResponseSchema,
  PendingInvitationSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ListWorkspacesResponseSchema } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { useInvitations } from "./use-invitations.ts";

afterEach(() => void vi.restoreAllMocks());

test.each([
  ["accepted leads into its organization", [{ id: "harbor" }], "press", []],
  ["withdrawn meanwhile is told as withdrawn", [], undefined, ["invitation"]],
])("an invitation whose answer got lost and that was %s", async (_, organizations, opened, withdrawn) => {
  const invitation = create(PendingInvitationSchema, { id: "invitation", organizationId: "harbor" });
  const gone = new ConnectError("", Code.NotFound, { "x-request-id": "1" });
  vi.spyOn(organizationClient, "acceptInvitation")
    .mockRejectedValueOnce(new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError()))
    .mockRejectedValue(gone);
  vi.spyOn(organizationClient, "listOrganizations").mockResolvedValue(
    create(ListOrganizationsResponseSchema, { organizations }),
  );
  vi.spyOn(workspaceClient, "listWorkspaces").mockResolvedValue(
    create(ListWorkspacesResponseSchema, { workspaces: [{ id: "press", organizationId: "harbor" }] }),
  );
  const cache = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useInvitations(), { wrapper });
  const answer = await act(() => result.current.accept.mutateAsync(invitation).catch(() => undefined));
  expect(answer?.workspaceId).toBe(opened);
  await waitFor(() => expect(result.current.withdrawn.map(({ id }) => id)).toEqual(withdrawn));
});
