/*
 * Renders the card of a failed run and checks when its "Try again" button can be pressed. The
 * providers are the least that the card's query and router hooks need: a fresh client and a router
 * with only a root route.
 */
import "~/pages/api/testing/engine.ts";
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRootRoute, createRouter, RouterContextProvider } from "@tanstack/react-router";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { SessionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { parseTaskResult } from "~/pages/threads/log/task-result.ts";
import { TaskResultCard } from "./task-result-card.tsx";

// `turnId` is the turn that the session is on now, while the finished run stays `failed` in each
// row. The second row differs in that turn alone, and the third in `superseded` alone, so each
// condition is tested by itself.
test.each([
  { what: "it is the last one", turnId: "failed", superseded: false, offers: true },
  { what: "the task has begun another", turnId: "next", superseded: false, offers: false },
  { what: "another has ended", turnId: "failed", superseded: true, offers: false },
])("a run that failed can be tried again: $offers, as $what", ({ turnId, superseded, offers }) => {
  const error = JSON.stringify({ error: "model_failed" });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <RouterContextProvider router={createRouter({ routeTree: createRootRoute() })}>
        <TaskResultCard
          workspaceId="w"
          taskId="task"
          appear={false}
          title="Three posters"
          summary={create(SessionSchema, { id: "task", turn: { id: turnId, state: "terminal" } })}
          finished={parseTaskResult(error, 1000, "failed", "failed")}
          since={0}
          until={undefined}
          superseded={superseded}
        />
      </RouterContextProvider>
    </QueryClientProvider>,
  );
  // `getByRole` throws if there is no such button, so it has to be there in all three cases and
  // only its disabled state may change.
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "Try again" }).disabled).toBe(!offers);
});
