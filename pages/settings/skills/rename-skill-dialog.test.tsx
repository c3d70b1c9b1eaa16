/*
 * Renders the rename dialog inside a query client and an in-memory router, on a skill path that
 * the test itself never creates. Typing a new name and saving then has to end in the worded
 * message for a skill that is gone, not in a raw error.
 */
import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { RenameSkillDialog } from "./rename-skill-dialog.tsx";
import type { SkillData } from "./use-skill.ts";

const cloud = testCloud();

test("a skill that somebody else has renamed is no longer here to be renamed", async () => {
  // Holds only what the dialog reads from a skill: its source, path and name. The cast below
  // stands in for the other fields.
  const skill = { source: await openFiles(cloud.origin), path: "/Skills/glazing", name: "glazing" };
  const component = () => <RenameSkillDialog skill={skill as SkillData} open onClose={() => {}} />;
  const router = createRouter({
    routeTree: createRootRoute({ component }),
    history: createMemoryHistory({ initialEntries: ["/"] }),
  });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  const name = await screen.findByLabelText("Name");
  await userEvent.clear(name);
  await userEvent.type(name, "ash-glaze");
  const save = screen.getByRole<HTMLButtonElement>("button", { name: "Save" });
  // Save stays disabled while the taken names are still being listed, so clicking before this
  // point would do nothing.
  await expect.poll(() => save.disabled).toBe(false);
  await userEvent.click(save);
  await screen.findByText("This skill is no longer here.");
});
