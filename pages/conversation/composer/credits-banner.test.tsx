import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  CreditPool,
  CreditStep,
  type CreditWarningSchema,
  GetWalletResponseSchema,
} from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { CreditsBanner, creditWarningText } from "./credits-banner.tsx";

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function show(warning: MessageInitShape<typeof CreditWarningSchema>) {
  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  cache.setQueryData(sessionQuery.queryKey, { user: { id: "maya" } } as never);
  cache.setQueryData(workspacesQuery.queryKey, { workspaces: [{ id: "w", organizationId: "o" }] } as never);
  cache.setQueryData(queryKeys.people("w"), { people: [] });
  cache.setQueryData(queryKeys.wallet("o"), create(GetWalletResponseSchema, { creditWarning: warning }));
  render(
    <QueryClientProvider client={cache}>
      <CreditsBanner workspaceId="w" busy={false} />
    </QueryClientProvider>,
  );
}

test("each warning is shown once, for a moment", () => {
  const monthUsed = { spell: "june", step: CreditStep.MONTH_USED };
  show(monthUsed);
  expect(screen.getByRole("status").textContent).toContain("Now using bought credits");
  act(() => void vi.advanceTimersByTime(6000));
  expect(screen.queryByRole("status")).toBeNull();

  cleanup();
  show(monthUsed);
  expect(screen.queryByRole("status")).toBeNull();

  cleanup();
  show({ ...monthUsed, spell: "july" });
  expect(screen.queryByRole("status")).not.toBeNull();
});

test.each([
  [CreditStep.USED_75, CreditPool.MONTH, "You’ve used 75% of this month’s credits."],
  [CreditStep.USED_90, CreditPool.FREE, "You’ve used 90% of your free credits. They reset Jun 3."],
])("says how much of which credits is used", (step, pool, text) => {
  const resetsAt = timestampFromDate(new Date(2030, 5, 3, 12));
  expect(creditWarningText({ step, pool, resetsAt }).long).toBe(text);
});
