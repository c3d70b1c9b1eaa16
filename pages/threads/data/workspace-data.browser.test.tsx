/*
 * Renders useReadableSpaces and usePersonalRepository against handlers in memory that are reached
 * over a message port. The tests steer the handlers through the flags in service, which they share
 * and don't put back, so a test must set those it depends on. They cover paging, failure and
 * retry, and files that exist only after the chat was asked for.
 */
import { Code, ConnectError, createRouterTransport } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { pageMessages } from "~/packages/agreed/page-messages.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { RepositoryRole, RepositoryService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { serve } from "~/packages/engine/page-server.ts";
import { usePersonalRepository } from "./personal-repository.ts";
import { useReadableSpaces } from "./spaces.ts";

const service = { isDown: false, listsRepositories: true, hasFiles: false, canSetUp: true };
/**
 * A page's index is its token. The names are out of order across the pages, and Shelf 10 beside
 * Shelf 2 tells sorting by number from sorting by letter.
 */
const pages = [["Shelf 10"], ["Shelf 2", "Closed"], ["Shelf 1"]];

const api = createRouterTransport((router) => {
  router.service(AuthService, { getSession: () => ({ user: { id: "maya" }, activeOrganizationId: "o" }) });
  router.service(OrganizationService, {
    listOrganizations: () => ({ organizations: [{ id: "o", spaces: true }] }),
  });
  router.service(SpaceService, {
    listSpaces: ({ pageToken }) => {
      // The first request has an empty token, and Number("") is 0.
      const page = Number(pageToken);
      // Only the second page fails, so the first is there already when the error comes.
      if (service.isDown && page === 1) throw new ConnectError("Later", Code.Unavailable);
      const spaces = pages[page]!.map((name) => ({ id: name, name, repositoryId: name }));
      return { spaces, nextPageToken: page + 1 < pages.length ? String(page + 1) : "" };
    },
  });
  router.service(RepositoryService, {
    listRepositories: () => {
      if (!service.listsRepositories) throw new ConnectError("Later", Code.Unavailable);
      // Closed is listed with a role below READER, so its Space must not show up among the
      // readable ones.
      const repositories = pages.flat().map((repoId) => ({
        ref: { repoId },
        role: repoId === "Closed" ? RepositoryRole.UNSPECIFIED : RepositoryRole.READER,
      }));
      return { repositories };
    },
  });
  router.service(WorkspaceService, {
    // As slow as it may be beside the chat that is asked for at the same time.
    listWorkspaces: async () => {
      // Read before the delay: a request that came in ahead of the chat answers without files,
      // even if they are set up during those 50 ms.
      const personalRepositoryId = service.hasFiles ? "files" : "";
      await new Promise((resolve) => setTimeout(resolve, 50));
      return { workspaces: [{ id: "w", personalRepositoryId }] };
    },
  });
  router.service(SessionService, {
    getMainSession: () => {
      service.hasFiles = service.canSetUp;
      return { session: { id: "s", main: true } };
    },
  });
});

const services = [
  AuthService,
  OrganizationService,
  SpaceService,
  RepositoryService,
  WorkspaceService,
  SessionService,
];
Object.defineProperty(window, "zumoDesktop", {
  value: {
    connectEngine() {
      // One port goes to the server, the other is transferred to the page, which gets it as a
      // message.
      const { port1, port2 } = new MessageChannel();
      serve(port2, api, services);
      window.postMessage({ type: pageMessages.port }, location.origin, [port1]);
    },
  },
});

function use<Result>(hook: () => Result) {
  // A new cache for each call, so a second hook in the same test doesn't begin with what the first
  // one read.
  const cache = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  return renderHook(hook, { wrapper }).result;
}

test("all pages of Spaces come by themselves, and a page that fails can be tried again", async () => {
  service.isDown = true;
  const spaces = use(() => useReadableSpaces("w"));
  const names = () => spaces.current.list.map(({ name }) => name);
  await waitFor(() => expect(spaces.current).toMatchObject({ failed: true, pending: false }));
  expect(names()).toEqual(["Shelf 10"]);
  service.isDown = false;
  // This reads the first page again; once that clears the error, the two others follow by
  // themselves.
  act(() => spaces.current.retry());
  await waitFor(() => expect(names()).toEqual(["Shelf 1", "Shelf 2", "Shelf 10"]));
  expect(spaces.current).toMatchObject({ failed: false, pending: false, repositoriesFailed: false });

  // What is known goes on being so when a later reading fails.
  service.listsRepositories = false;
  act(() => spaces.current.retry());
  await waitFor(() => expect(spaces.current.failed).toBe(true));
  // Only a failure with nothing read before would set this.
  expect(spaces.current.repositoriesFailed).toBe(false);
  expect(names()).toEqual(["Shelf 1", "Shelf 2", "Shelf 10"]);
});

test("the person's files are found although the service sets them up only when asked for the chat", async () => {
  const seen = new Set<unknown>();
  const files = use(() => {
    const repository = usePersonalRepository("w");
    // Collected on every render, so an error that shows only for a moment is caught too.
    seen.add(repository.error);
    return repository;
  });
  await waitFor(() => expect(files.current).toMatchObject({ id: "files", pending: false }));
  expect([...seen]).toEqual([undefined]);

  // The first half left hasFiles on; with canSetUp off, asking for the chat keeps it off this
  // time.
  Object.assign(service, { hasFiles: false, canSetUp: false });
  const none = use(() => usePersonalRepository("w"));
  await waitFor(() => expect(none.current).toMatchObject({ id: "", pending: false }));
  expect(none.current.error).toMatchObject({ rawMessage: "Your files couldn’t be set up." });
});
