import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import {
  BillingStore,
  ChangePlanResponseSchema,
  GetBillingResponseSchema,
  PlanSchema,
} from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { billingClient } from "~/pages/api/clients/billing.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { PaymentWatch } from "./payment-watch.tsx";
import { usePlanPayment } from "./use-plan-payment.ts";

const pro = create(PlanSchema, { id: "pro", creditMicros: 1n });
const max = create(PlanSchema, { id: "max", name: "Max", creditMicros: 2n });
const billed = create(GetBillingResponseSchema, {
  plan: pro.id,
  plans: [pro, max],
  store: BillingStore.STRIPE,
});

function setUp(organizationId: string) {
  const queries = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const session = create(GetSessionResponseSchema, { activeOrganizationId: organizationId });
  queries.setQueryDefaults(sessionQuery.queryKey, { staleTime: Infinity });
  queries.setQueryData(sessionQuery.queryKey, session);
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={queries}>{children}</QueryClientProvider>
  );
  const options = { organizationId, offering: undefined, isAsked: false, onClose: () => undefined };
  return {
    wrapper,
    open: async () => {
      const page = renderHook(() => usePlanPayment(options), { wrapper });
      await waitFor(() => expect(queries.isFetching()).toBe(0));
      return page;
    },
  };
}

test("a change of plan that is under way is known, and told of, when its dialog or page was left", async () => {
  const read = vi.spyOn(billingClient, "getBilling").mockResolvedValue(billed);
  let answer = () => {};
  const change = vi.spyOn(billingClient, "changePlan").mockReturnValue(
    new Promise((resolve) => {
      answer = () => resolve(create(ChangePlanResponseSchema, { invoiceUrl: "https://pay.example/" }));
    }),
  );
  const { open, wrapper } = setUp("acme");
  const first = await open();
  act(() => first.result.current.open());
  act(() => void first.result.current.choose({ product: "max", plan: max }));
  await waitFor(() => expect(first.result.current.submitting?.plan).toBe(max));
  act(() => first.result.current.close());
  act(() => first.result.current.open());
  expect(first.result.current.submitting?.plan).toBe(max);

  first.unmount();
  const { result, unmount } = await open();
  expect(result.current.submitting?.plan).toBe(max);
  act(() => void result.current.choose({ product: "max", plan: max }));
  act(() => answer());
  await waitFor(() => expect(result.current.awaited?.plan.id).toBe("max"));
  expect(result.current).toMatchObject({ submitting: undefined, isOpen: true });
  expect(change).toHaveBeenCalledTimes(1);

  unmount();
  read.mockResolvedValue({ ...billed, plan: max.id });
  render(
    <>
      <PaymentWatch />
      <Toaster />
    </>,
    { wrapper },
  );
  await screen.findAllByText("You’re on Max");
});

test("a plan whose invoice is open isn’t ordered again, though nothing was heard of the first order", async () => {
  const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError());
  const read = vi.spyOn(billingClient, "getBilling").mockResolvedValue(billed);
  const change = vi.spyOn(billingClient, "changePlan").mockImplementation(async () => {
    read.mockRejectedValue(lost);
    throw lost;
  });
  const { open, wrapper } = setUp("kiln");
  const { result } = await open();
  render(<Toaster />, { wrapper });
  const choose = () => act(() => result.current.choose({ product: "max", plan: max }));
  await choose();
  await choose();
  await waitFor(() => expect(result.current.error).toBe(lost));
  await screen.findAllByText("It isn’t known yet whether your plan changed");

  const pending = { ...billed, pendingPlan: "max", pendingInvoiceUrl: "https://pay.example/" };
  read.mockResolvedValue(pending);
  await choose();
  await waitFor(() => expect(result.current.awaited?.plan.id).toBe("max"));
  expect(change).toHaveBeenCalledTimes(1);
});
