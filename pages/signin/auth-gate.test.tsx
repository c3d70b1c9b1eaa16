import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClientProvider } from "@tanstack/react-query";
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { act, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { AuthGate } from "./auth-gate.tsx";

afterEach(() => void vi.useRealTimers());

test("whoever waits behind an unreachable service is let in as soon as it answers, without a press", async () => {
  vi.useFakeTimers();
  const session = create(GetSessionResponseSchema, { user: { id: "maya" }, activeWorkspaceId: "studio" });
  vi.spyOn(authClient, "getSession")
    .mockRejectedValueOnce(new ConnectError("Come back later.", Code.Unavailable))
    .mockRejectedValueOnce(new ConnectError("Come back later.", Code.Unavailable))
    .mockResolvedValue(session);
  const root = createRootRoute({ component: () => <AuthGate>Home</AuthGate> });
  const router = createRouter({ routeTree: root, history: createMemoryHistory() });
  render(
    <QueryClientProvider client={new AppQueryClient()}>
      <RouterProvider router={router as never} />
    </QueryClientProvider>,
  );
  const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));
  await pass(6);
  expect(screen.getByRole("alert").textContent).toContain("Come back later.");
  await pass(10);
  expect(screen.getByText("Home")).toBeTruthy();
});
