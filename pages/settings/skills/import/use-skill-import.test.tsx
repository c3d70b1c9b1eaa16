import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, renderHook, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { noticePerson } from "~/pages/base/other-person.ts";
import { hasUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { useSkillImport } from "./use-skill-import.ts";

const running = testCloud();

test("an import keeps the window from closing, and tells who is elsewhere by then how it ended", async () => {
  // Another file's tests may have left edits in this process. They go with their person.
  for (const person of ["jonas", "maya"]) noticePerson(person);
  const { repository } = await openFiles(running.origin);
  const cache = new QueryClient();
  await cache.fetchQuery(workspacesQuery);
  const onLanded = vi.fn<(name: string) => void>();
  render(<Toaster />);
  const { result, unmount } = renderHook(() => useSkillImport(repository.workspaceId, onLanded), {
    wrapper: ({ children }: { readonly children: ReactNode }) => (
      <QueryClientProvider client={cache}>{children}</QueryClientProvider>
    ),
  });
  let isHeld = false;
  const skill = {
    name: "takes",
    files: [],
    folders: [],
    leftOut: [],
    // Read as it is being written.
    get skillText() {
      isHeld = hasUnsavedWork();
      return "---\ndescription: Numbers takes.\n---\n";
    },
  };
  act(() => result.current.start(() => Promise.resolve(skill)));
  unmount();
  await screen.findByText("Added /takes");
  expect(isHeld).toBe(true);
  expect(hasUnsavedWork()).toBe(false);
  expect(onLanded).not.toHaveBeenCalled();
});
