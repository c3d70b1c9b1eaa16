/*
 * Runs the hook in a real router with an in-memory history, to check both that it changes the
 * search and that it stays quiet elsewhere.
 */
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { act, render } from "@testing-library/react";
import { expect, test } from "vitest";
import { useShowSkill } from "./use-show-skill.ts";

test("what ends on the skills page shows there, and calls nobody back from another one", async () => {
  // Set on render, so the test can call the function from outside the component.
  let show: ReturnType<typeof useShowSkill>;
  function Skills() {
    show = useShowSkill("w");
    return null;
  }
  const router = createRouter({
    routeTree: createRootRoute({ component: Skills }),
    history: createMemoryHistory({ initialEntries: ["/settings/workspaces/w/skills?place=own"] }),
  });
  await act(async () => render(<RouterProvider router={router} />));
  // The change gets the search as it was, which is how place=own survives.
  await act(() => show((before) => ({ ...before, skill: "takes" })));
  expect(router.state.location.href).toBe("/settings/workspaces/w/skills?place=own&skill=takes");
  // From here on the path is "/", so the next call must leave the location alone.
  await act(() => router.navigate({ to: "/" }));
  await act(() => show(() => ({})));
  expect(router.state.location.href).toBe("/");
});
