/*
 * Runs the finish page against a test cloud, with two accounts allowed before either is connected.
 * The first finishing call is held back while the second goes through, and the first is then let
 * go after the page has been left. History has one entry more than needed below the settings, so
 * that a second step back would show as a changed path.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from "@tanstack/react-router";
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ConnectionReturn } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { connectionClient } from "~/pages/api/clients/connection.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { ConnectionsFinishPage } from "./connections-finish-page.tsx";

const running = testCloud();

/** Where the browser sends somebody who has allowed it. */
async function allow(provider: string): Promise<string> {
  const { authorizationUrl } = await connectionClient.startConnection({
    organizationId: sampleOrganizations[0].id,
    provider,
    returnTo: ConnectionReturn.WEB,
  });
  // The redirect isn't followed, because its location header carries the address that the router
  // is to open.
  const allowed = await fetch(authorizationUrl, { method: "POST", redirect: "manual" });
  const { pathname, search } = new URL(allowed.headers.get("location")!);
  return pathname + search;
}

test("two accounts allowed at once are both connected, and lead back once", async () => {
  connectPage(running.origin, await signIn(running.origin));
  const calendar = await allow("calendar");
  const mail = await allow("mail");
  // The promise's executor runs at once, so letGo is the real resolve before anything can wait on
  // held.
  let letGo = () => {};
  const held = new Promise<void>((resolve) => (letGo = resolve));
  // Taken before the spy replaces it, so the held call can still reach the real method.
  const finishConnection = connectionClient.finishConnection;
  // Once covers the calendar's call alone; the mail's call falls through to the original.
  const finish = vi.spyOn(connectionClient, "finishConnection").mockImplementationOnce(async (...call) => {
    await held;
    return finishConnection(...call);
  });

  const root = createRootRoute();
  const page = createRoute({
    getParentRoute: () => root,
    path: "/connections/finish",
    component: ConnectionsFinishPage,
  });
  const settings = createRoute({ getParentRoute: () => root, path: "/settings" });
  // Index 2 opens on the calendar's address. One step back is "/settings", and a second would be
  // "/".
  const history = createMemoryHistory({ initialEntries: ["/", "/settings", calendar], initialIndex: 2 });
  const router = createRouter({ routeTree: root.addChildren([page, settings]), history });
  const queries = new AppQueryClient();
  await act(async () =>
    render(
      <QueryClientProvider client={queries}>
        <RouterProvider router={router} />
      </QueryClientProvider>,
    ),
  );
  await vi.waitFor(() => expect(finish).toHaveBeenCalledOnce());
  // Replacing keeps the entry count and the page, so the same component sees a new attempt while
  // its first call is pending.
  await act(async () => history.replace(mail));
  await vi.waitFor(() => expect(history.location.pathname).toBe("/settings"));

  letGo();
  // Without waiting for the held call to end, the path would be checked before its success handler
  // had run.
  await vi.waitFor(() => expect(queries.isMutating()).toBe(0));
  expect(history.location.pathname).toBe("/settings");
  // Mail comes first because calendar was held until mail had finished.
  expect(running.cloud.state.connections.map(({ provider }) => provider)).toEqual(["mail", "calendar"]);
});
