import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { renderHook, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
// First: it gives the clients a page to connect from.
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { useIndexStatus } from "./use-index-status.ts";

const running = testCloud();

test("a folder that comes in pieces asks once for each hundred of its pictures", async () => {
  const { repository } = await openFiles(running.origin);
  const pictures = Array.from({ length: 600 }, (_, index) => {
    const content = { id: `picture-${index}`, mimeType: "image/png" };
    return { id: `${index}`, workspaceId: repository.workspaceId, pending: false, content } as FileEntry;
  });
  const cache = new QueryClient();
  const { result, rerender } = renderHook((files) => useIndexStatus(files, repository.repoId), {
    initialProps: pictures.slice(0, 200),
    wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
  });
  for (const count of [200, 400, 600]) {
    rerender(pictures.slice(0, count));
    await waitFor(() => expect(result.current.get(`${count - 1}`)).toBe("excluded"));
  }
  expect(running.callsOf("ContextService/GetIndexStatus")).toBe(6);
});
