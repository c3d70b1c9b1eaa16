import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from "@tanstack/react-router";
import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { sessionQuery } from "~/pages/api/queries.ts";
import { searchValidators as is } from "~/pages/base/search-validators.ts";
import { homeSearchSchema } from "./home-search.ts";
import { RememberHomeView, useHomeView, useWorkspaceViewLinks } from "./home-view.ts";
import { clearRememberedViews, rememberedResults, rememberedView, rememberView } from "./remembered-views.ts";

const place = { userId: "maya", workspaceId: "studio" };
afterEach(() => {
  cleanup();
  clearRememberedViews();
  vi.useRealTimers();
});

const pick = { output: "/cups/two.png", turn: "t", result: undefined };
const results = [{ kind: "results", taskId: "posters", pick }] as const;

/** The home as it opens at an address. */
async function openHome(address: string) {
  const cache = new QueryClient();
  cache.setQueryData(sessionQuery.queryKey, {
    user: { id: place.userId },
    activeWorkspaceId: place.workspaceId,
  } as never);
  const shown = {} as ReturnType<typeof useHomeView> & { links: ReturnType<typeof useWorkspaceViewLinks> };
  function Home() {
    const home = useHomeView(place.workspaceId);
    Object.assign(shown, home, { links: useWorkspaceViewLinks(place.workspaceId) });
    const restoring = home.restored !== undefined;
    return <RememberHomeView workspaceId={place.workspaceId} restoring={restoring} tabs={results} />;
  }
  const root = createRootRoute();
  const validateSearch = is.object({ ...homeSearchSchema, space: is.string });
  const home = createRoute({ getParentRoute: () => root, path: "/", validateSearch, component: Home });
  const settings = createRoute({
    getParentRoute: () => root,
    path: "/settings",
    component: () => "Settings",
  });
  const history = createMemoryHistory({ initialEntries: [address] });
  const router = createRouter({ routeTree: root.addChildren([home, settings]), history });
  render(
    <QueryClientProvider client={cache}>
      <RouterProvider router={router as never} />
    </QueryClientProvider>,
  );
  await waitFor(() => expect(shown.search).toBeDefined());
  return Object.assign(shown, { history });
}

test("a home without a panel in its address opens it as it was left, and only then", async () => {
  rememberView(place, { files: ["/b.md", "/a.md"], file: "/b.md", side: "open" });
  const home = await openHome("/");
  await waitFor(() =>
    expect(home.search).toMatchObject({ files: ["/b.md", "/a.md"], file: "/b.md", side: "open" }),
  );
  expect(home.links.view("files:")).toMatchObject({ files: ["files:", "/b.md", "/a.md"], file: "files:" });

  act(() => home.setSearch(() => ({ files: undefined, file: undefined, side: undefined })));
  await waitFor(() => expect(home.search).toEqual({}));
  expect(home.restored).toBeUndefined();
  expect(rememberedView(place)).toBeUndefined();
});

test("a tab of what a task made remembers which of it showed", async () => {
  await openHome("/");
  await waitFor(() => expect(rememberedResults(place)).toEqual(results));
});

test("an address with a panel wins over what was left", async () => {
  rememberView(place, { files: ["/b.md"], side: "open" });
  const home = await openHome(`/?files=${JSON.stringify(["/new.md"])}`);
  expect(home.search.files).toEqual(["/new.md"]);
  await waitFor(() => expect(rememberedView(place)).toEqual({ files: ["/new.md"] }));
});

test("what ends after the person has left the home leads nobody back to it", async () => {
  const home = await openHome("/");
  act(() => home.history.push("/settings"));
  await screen.findByText("Settings");
  await act(async () => home.setSearch(() => ({ files: ["/Film/moved.md"] })));
  expect(home.history.location.href).toBe("/settings");
});

test("only the twenty views that were used last are kept, and what was stored is checked", () => {
  vi.useFakeTimers();
  for (let number = 0; number < 21; number++) {
    vi.setSystemTime(1000 + number);
    rememberView({ ...place, workspaceId: `w${number}` }, { side: "open" });
    if (number === 19) rememberView({ ...place, workspaceId: "w0" }, { wide: true });
  }
  const kept = Array.from({ length: 21 }, (_, number) =>
    rememberedView({ ...place, workspaceId: `w${number}` }),
  );
  expect(kept.map((view) => view !== undefined).indexOf(false)).toBe(1);
  expect(kept.filter(Boolean)).toHaveLength(20);

  const files = Array.from({ length: 15 }, (_, number) => `/${number}`);
  localStorage.setItem("zumo.view.maya.studio", JSON.stringify({ files, wide: "very", at: 1 }));
  expect(rememberedView(place)).toEqual({ files: files.slice(3) });
});
