// @vitest-environment happy-dom
import { createRouterTransport } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { MediaContextPanel } from "./media-context-panel.tsx";

const getFileContext = vi.hoisted(() => vi.fn<() => object>());
vi.mock("~/pages/api/app-transport.ts", () => ({
  appTransport: createRouterTransport(({ service }) => service(ContextService, { getFileContext })),
}));

beforeEach(() => {
  vi.useFakeTimers();
  getFileContext.mockReset();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function show(change: { readonly pending?: boolean } = {}): void {
  const file = { ...placeholderFileEntry("studio", "/Film.mp4", "content"), ...change };
  const source = { repository: { workspaceId: "studio", repoId: "files" }, branchId: "main" };
  render(
    <QueryClientProvider client={new QueryClient()}>
      <MediaContextPanel file={file} source={source} />
    </QueryClientProvider>,
  );
}

test("an index that never gets ready is asked for ten minutes, not for ever", async () => {
  getFileContext.mockReturnValue({ index: { status: "queued" } });
  show();
  await act(() => vi.advanceTimersByTimeAsync(30 * 60_000));
  expect(screen.getByText("Waiting to index")).toBeTruthy();
  expect(getFileContext).toHaveBeenCalledTimes(120);
});

test("moments have a length, and a failure says why", async () => {
  const segments = [
    { ordinal: 0, endMs: 0n, description: "Nothing" },
    { ordinal: 1, startMs: 1000n, endMs: 2500n, description: "Two cups", transcript: "Morning." },
  ];
  const index = { status: "failed", errorCode: "UNSUPPORTED_FORMAT" };
  getFileContext.mockReturnValue({ index, context: { segments } });
  show();
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(screen.getAllByRole("listitem").map((one) => one.textContent)).toEqual([
    "1\u00a0s–2.5\u00a0sTwo cupsMorning.",
  ]);
  expect(screen.getByText("unsupported format")).toBeTruthy();
});

test("a file that is still uploaded isn't asked about", async () => {
  show({ pending: true });
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(screen.getByText("Available after upload")).toBeTruthy();
  expect(getFileContext).not.toHaveBeenCalled();
});
