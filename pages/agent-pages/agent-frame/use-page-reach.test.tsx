import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { type ScopedRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { uiDraftKey } from "./ui-drafts.ts";
import { usePageReach } from "./use-page-reach.ts";

test("what is entered in a page stays with its chat, also while that makes room for another one", () => {
  const cache = new QueryClient();
  let repository: ScopedRepository = { state: "loading" };
  const { result, rerender } = renderHook(
    () => usePageReach({ workspaceId: "w", sessionId: "s", ui: "brief.html" }, "b").draftKey,
    {
      wrapper: ({ children }: { readonly children: ReactNode }) => (
        <QueryClientProvider client={cache}>
          <RepositoryScope repository={repository}>{children}</RepositoryScope>
        </QueryClientProvider>
      ),
    },
  );
  expect(result.current).toBe("");
  for (const id of ["space", "own"]) {
    repository = { state: "known", id };
    rerender();
    expect(result.current).toBe(uiDraftKey("space", "brief.html"));
  }
});
