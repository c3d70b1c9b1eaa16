import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import "~/pages/api/testing/engine.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { agentPageQuery } from "./page-queries.ts";

const running = testCloud();

test("a page that has no version yet opens as it is now, however it was when it was closed", async () => {
  const source = await openFiles(running.origin);
  const path = "briefs/film.html";
  const cache = new QueryClient();
  for (const html of ["<p>Half", "<p>Half, and the rest"]) {
    await writeTextFile(source, `/${path}`, html);
    const page = agentPageQuery({
      repository: source.repository,
      selector: branchSelector(source),
      path,
      cacheKey: "now",
    });
    const { result, unmount } = renderHook(() => useQuery(page), {
      wrapper: ({ children }: { readonly children: ReactNode }) => (
        <QueryClientProvider client={cache}>{children}</QueryClientProvider>
      ),
    });
    await vi.waitFor(() => expect(result.current.isSuccess).toBe(true));
    expect(result.current.data?.html).toBe(html);
    unmount();
  }
});
