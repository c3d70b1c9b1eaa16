import { QueryClientProvider } from "@tanstack/react-query";
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from "@tanstack/react-router";
import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import { sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { OpenLinkPage } from "./open-link-page.tsx";

const running = testCloud();
/**
 * The person who signs in belongs to the first workspace but not to the second, which the last
 * test relies on.
 */
const [tidewater, harborPress] = sampleWorkspaces;

/** The app with its settings open, whose list of tasks takes as long to load as the test wants. */
async function openApp() {
  connectPage(running.origin, await signIn(running.origin, samplePeople[1].email));
  let show = () => {};
  // The promise runs its function at once, so show already resolves it when openApp returns. Until
  // a test calls show, the tasks route stays in its beforeLoad.
  const loaded = new Promise<void>((resolve) => (show = resolve));
  const root = createRootRoute();
  const page = { getParentRoute: () => root };
  const routeTree = root.addChildren([
    createRoute({ ...page, path: "/" }),
    createRoute({ ...page, path: "/open", component: OpenLinkPage }),
    createRoute({ ...page, path: "/sessions", component: () => "Tasks", beforeLoad: () => loaded }),
    createRoute({ ...page, path: "/settings/account", component: () => "Account" }),
  ]);
  const history = createMemoryHistory({ initialEntries: ["/settings/account"] });
  const queries = new AppQueryClient();
  // Both lists are in the cache before anything renders, so a test can later break the service and
  // still have an older list to work with.
  await Promise.all([queries.fetchQuery(sessionQuery), queries.fetchQuery(workspacesQuery)]);
  render(
    <QueryClientProvider client={queries}>
      <RouterProvider router={createRouter({ routeTree, history }) as never} />
    </QueryClientProvider>,
  );
  const press = (link: string) =>
    act(async () => history.push(`/open?${new URLSearchParams({ link }).toString()}`));
  return { history, queries, press, show };
}

test("a link that is pressed again while it opens does open", async () => {
  const { history, press, show } = await openApp();
  const link = `zumo://w/${tidewater.id}/tasks`;
  await press(link);
  // The address changes before the route has loaded, so the second press comes while the first is
  // still on its way.
  await expect.poll(() => history.location.pathname).toBe("/sessions");
  await press(link);
  show();
  await screen.findByText("Tasks");
  expect(history.location.pathname).toBe("/sessions");
});

test("while the workspaces can’t be read anew, a link into a known one opens, and no other is called unavailable", async () => {
  const { queries, press } = await openApp();
  // From here on each new reading of the list fails, while the list read in openApp stays in the
  // cache.
  running.setFaults({ "WorkspaceService/ListWorkspaces": { code: "unavailable" } });
  // Marks the list as out of date without dropping it, so the page has old data and a reason to
  // read it again.
  await queries.invalidateQueries({ queryKey: workspacesQuery.queryKey });
  // The old list lacks this workspace, but that proves nothing while it can't be refreshed, so the
  // page offers another try.
  await press(`zumo://w/${harborPress.id}/tasks`);
  await screen.findByRole("button", { name: "Try again" });
  // The old list is enough for a workspace that it does contain.
  await press(`zumo://w/${tidewater.id}/settings/account`);
  await screen.findByText("Account");

  await press(`zumo://w/${harborPress.id}/tasks`);
  // With the service back, the retry brings a fresh list, and only that one may settle that the
  // link isn't available.
  running.setFaults({});
  await userEvent.click(await screen.findByRole("button", { name: "Try again" }));
  expect(await screen.findByText("This link isn’t available")).toBeTruthy();
});
