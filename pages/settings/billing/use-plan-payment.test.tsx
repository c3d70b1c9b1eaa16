import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import {
  BillingStore,
  ChangePlanResponseSchema,
  GetBillingResponseSchema,
  PlanSchema,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { usePlanPayment } from "./use-plan-payment.ts";

afterEach(() => void vi.restoreAllMocks());

test("a change of plan that is under way is still known when its dialog was closed and opens again", async () => {
  const pro = create(PlanSchema, { id: "pro", creditMicros: 1n });
  const max = create(PlanSchema, { id: "max", creditMicros: 2n });
  const billing = create(GetBillingResponseSchema, {
    plan: pro.id,
    plans: [pro, max],
    store: BillingStore.STRIPE,
  });
  vi.spyOn(billingClient, "getBilling").mockResolvedValue(billing);
  let answer = () => {};
  vi.spyOn(billingClient, "changePlan").mockReturnValue(
    new Promise((resolve) => {
      answer = () => resolve(create(ChangePlanResponseSchema, { invoiceUrl: "https://pay.example/" }));
    }),
  );
  const queries = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={queries}>{children}</QueryClientProvider>
  );
  const options = { organizationId: "acme", offering: undefined, isAsked: false, onClose: () => undefined };
  const { result } = renderHook(() => usePlanPayment(options), { wrapper });
  await waitFor(() => expect(queries.isFetching()).toBe(0));

  act(() => result.current.open());
  act(() => result.current.choose({ product: "max", plan: max }));
  await waitFor(() => expect(result.current.submitting).toBe("max"));
  act(() => result.current.close());
  act(() => result.current.open());
  expect(result.current.submitting).toBe("max");
  act(() => answer());
  await waitFor(() => expect(result.current.awaited?.plan).toBe(max));
  expect(result.current.submitting).toBeUndefined();
});
