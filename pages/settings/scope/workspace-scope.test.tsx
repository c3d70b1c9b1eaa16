/*
 * Checks that the scope withholds its page while the workspace's selection has failed, and shows
 * it after a retry that succeeds. The caches are filled beforehand and the client's call is
 * replaced, so the test decides how each selection ends.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import {
  ListWorkspacesResponseSchema,
  SelectWorkspaceResponseSchema,
} from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { useSettingsWorkspace, WorkspaceScope } from "./workspace-scope.tsx";

test("a page shows only once its workspace is the active one", async () => {
  // Only the first selection is refused; every later one succeeds, which is what the retry relies
  // on.
  const select = vi
    .spyOn(workspaceClient, "selectWorkspace")
    .mockRejectedValueOnce(new ConnectError("This workspace is being moved.", Code.FailedPrecondition))
    .mockResolvedValue(create(SelectWorkspaceResponseSchema));
  // Data that never goes stale keeps the filled caches from being fetched again on mount.
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  queries.setQueryData(sessionQuery.queryKey, create(GetSessionResponseSchema));
  const workspaces = [{ id: "w1", name: "Acme" }];
  queries.setQueryData(workspacesQuery.queryKey, create(ListWorkspacesResponseSchema, { workspaces }));
  // Replaced so that the refresh after the selection is recorded without refetching the filled
  // queries.
  const refresh = vi.spyOn(queries, "invalidateQueries").mockResolvedValue();
  // The hook throws without a workspace in the context, so rendering this page too early would
  // break the test as well.
  const Page = () => <h1>Skills of {useSettingsWorkspace().name}</h1>;
  render(
    <QueryClientProvider client={queries}>
      <WorkspaceScope workspaceId="w1">
        <Page />
      </WorkspaceScope>
    </QueryClientProvider>,
  );
  await screen.findByText("This workspace is being moved.");
  expect(screen.queryByRole("heading")).toBeNull();
  await userEvent.click(screen.getByRole("button", { name: "Try again" }));
  await screen.findByRole("heading", { name: "Skills of Acme" });
  expect(select).toHaveBeenLastCalledWith({ workspaceId: "w1" });
  // No arguments means no filter: the refresh concerns every query, not just those of workspaces.
  expect(refresh).toHaveBeenCalledWith();
});
