/*
 * Runs the workspace's session list through one life: first frame, live update, older page,
 * changed access and a second visit. Hooks for the whole list, one subtree and the older sessions
 * share a query cache and a scripted stream, so what one of them loads shows up in the others. The
 * steps depend on their order, as the changes and cursors carry over.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import {
  ListSessionsResponseSchema,
  type WatchWorkspaceRequest,
  WatchWorkspaceResponseSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { WorkspaceRole } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { organizationsQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { scriptedStream } from "~/pages/api/testing/scripted-stream.ts";
import { type SessionClient, SessionClientContext } from "./session-client.ts";
import { useOlderSessions, useThreads } from "./threads.ts";

/**
 * The title joins id and change, so "a5" tells which version of a session won a merge.
 */
function session(id: string, change: number, parentSessionId = "") {
  return { id, change: BigInt(change), title: `${id}${change}`, parentSessionId };
}

test("the list of sessions stays current, goes back in time, and notices that the person's rights changed", async () => {
  const stream = scriptedStream<WatchWorkspaceRequest, typeof WatchWorkspaceResponseSchema>(
    WatchWorkspaceResponseSchema,
  );
  // Session a comes at change 2 here while the list holds it at 5, so the merge has to keep a5 and
  // add only "old".
  const older = { sessions: [session("a", 2), session("old", 1)], hasMore: false };
  const client = {
    watchWorkspace: stream.open,
    listSessions: () => Promise.resolve(create(ListSessionsResponseSchema, older)),
  } as unknown as SessionClient;
  const cache = new QueryClient();
  // These cached roles, admin in the organization and member in the workspace, match the
  // "admin/member" the stream sends at first, so nothing is invalidated until that pair differs.
  cache.setQueryData(organizationsQuery.queryKey, {
    organizations: [{ id: "o", role: OrganizationRole.ADMIN }],
  } as never);
  cache.setQueryData(workspacesQuery.queryKey, {
    workspaces: [{ id: "w", organizationId: "o", role: WorkspaceRole.MEMBER }],
  } as never);
  const invalidate = vi.spyOn(cache, "invalidateQueries");
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>
      <SessionClientContext value={client}>{children}</SessionClientContext>
    </QueryClientProvider>
  );
  const { result, unmount } = renderHook(
    () => ({ all: useThreads("w"), task: useThreads("w", "a"), older: useOlderSessions("w") }),
    { wrapper },
  );
  const titles = () => result.current.all.threads.map(({ title }) => title);

  const first = { sessions: [session("a", 5), session("b", 4, "a")], nextChange: 5n };
  await act(() =>
    stream.send({ ...first, caughtUp: true, hasOlder: true, olderBefore: 4n, access: "admin/member" }),
  );
  await waitFor(() => expect(result.current.all).toMatchObject({ loaded: true, error: "" }));
  // Two hooks watch the same workspace, yet they share one connection.
  expect(stream.requests).toHaveLength(1);
  // b is replaced where it stands: it stays after a although its change is now the higher one.
  await act(() => stream.send({ sessions: [session("b", 6, "a")], nextChange: 6n, access: "admin/member" }));
  await waitFor(() => expect(titles()).toEqual(["a5", "b6"]));

  act(() => result.current.older.load());
  await waitFor(() => expect(titles()).toEqual(["a5", "b6", "old1"]));
  expect(result.current.older.more).toBe(false);
  expect(result.current.task.threads.map(({ id }) => id)).toEqual(["a", "b"]);

  expect(invalidate).not.toHaveBeenCalled();
  await act(() => stream.send({ nextChange: 6n, access: "member/member" }));
  expect(invalidate).toHaveBeenCalledOnce();

  unmount();
  renderHook(() => useThreads("w"), { wrapper });
  // The cache outlives the unmounted view, so the new watch resumes after change 6 and asks for no
  // recent sessions again.
  expect(stream.requests.at(-1)).toMatchObject({ afterChange: 6n, recent: 0 });
});
