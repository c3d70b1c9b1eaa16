import { useSyncExternalStore } from "react";
import type { Plan } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { keepValues } from "~/pages/base/kept-values.ts";
import { isRecord, numberOf, parseRecord, textOf, textsOf } from "~/pages/base/records.ts";

interface AwaitedPayment {
  readonly organizationId: string;
  /** Grows with each payment that is begun. */
  readonly order?: number;
  /** When it can't be paid any more, in milliseconds since the epoch. */
  readonly until: number;
  /** The page that was opened for it; `opened` tells that the browser shows it. An invoice has none. */
  readonly checkout?: { readonly url: string; readonly opened: boolean } | undefined;
  /** The ids of what is there already, and can't be what is paid for here. */
  readonly known: readonly string[];
  readonly isPaid?: boolean;
  /** A dialog shows it, and tells when it has arrived. */
  readonly isShown?: boolean;
  /** Its dialog was closed, and the next one begins anew. Whoever has its page in the browser may pay all the same. */
  readonly isClosed?: boolean;
  /** Its page closed before anything had arrived. */
  readonly isExpired?: boolean;
  /** One that was begun after it has arrived, so that this one was hardly paid. */
  readonly isOvertaken?: boolean;
}

export interface AwaitedCredits extends AwaitedPayment {
  readonly kind: "credits";
  /** In thousandths. */
  readonly micros: bigint;
}

export interface AwaitedPlan extends AwaitedPayment {
  readonly kind: "plan";
  readonly plan: Pick<Plan, "id" | "name">;
}

/** What somebody began to pay for, until it has arrived and they know. */
export type Payment = AwaitedCredits | AwaitedPlan;

/** They outlive their dialog, its page and the window, since the page where one pays does so, too. */
const payments = keepValues<Payment>("payment", {
  write: (payment) =>
    JSON.stringify(payment, (_key, value: unknown) => (typeof value === "bigint" ? Number(value) : value)),
  read: readPayment,
});
let all: readonly Payment[] = [];
payments.onChange(() => {
  all = payments.entries().map(([, payment]) => payment);
});

export function usePayments(): readonly Payment[] {
  const read = () => all;
  return useSyncExternalStore(payments.onChange, read, read);
}

/** The same page can be opened twice, but paid only once. */
export function paymentKey(payment: Payment): string {
  const { kind, organizationId, checkout } = payment;
  return `${organizationId} ${checkout?.url ?? (kind === "plan" ? payment.plan.id : "")}`;
}

export function awaitPayment(payment: Payment): void {
  const order = 1 + Math.max(0, ...all.map(orderOf));
  payments.change([paymentKey(payment), { ...payment, order }]);
}

export function changePayment(
  key: string,
  change: Pick<AwaitedPayment, "isShown" | "isClosed" | "isExpired">,
): void {
  const payment = payments.get(key);
  if (payment) payments.change([key, { ...payment, ...change }]);
}

/** What was paid for has arrived, and is nothing new to the organization's other payments. */
export function settlePayment(key: string, arrivedId: string): void {
  const payment = payments.get(key);
  if (!payment || payment.known.includes(arrivedId)) return;
  const { organizationId } = payment;
  const others = payments
    .entries()
    .filter(([at, one]) => at !== key && one.organizationId === organizationId);
  payments.change(
    [key, { ...payment, isPaid: true }],
    ...others.map(([at, one]) => {
      const isOvertaken = one.isOvertaken || orderOf(one) < orderOf(payment);
      return [at, { ...one, known: [...one.known, arrivedId], isOvertaken }] as const;
    }),
  );
}

export function forgetPayment(key: string): void {
  payments.change([key, undefined]);
}

function orderOf({ order = 0 }: Payment): number {
  return order;
}

function readPayment(text: string): Payment | undefined {
  const { kind, organizationId, order, until, checkout, known, micros, plan, ...flags } =
    parseRecord(text) ?? {};
  const payment = {
    organizationId: textOf(organizationId),
    order: numberOf(order),
    until: numberOf(until),
    checkout: isRecord(checkout)
      ? { url: textOf(checkout["url"]), opened: checkout["opened"] === true }
      : undefined,
    known: textsOf(known),
    isPaid: flags["isPaid"] === true,
    isClosed: flags["isClosed"] === true,
    isExpired: flags["isExpired"] === true,
    isOvertaken: flags["isOvertaken"] === true,
  };
  if (kind === "credits") return { ...payment, kind, micros: BigInt(Math.round(numberOf(micros))) };
  if (kind !== "plan" || !isRecord(plan)) return undefined;
  return { ...payment, kind, plan: { id: textOf(plan["id"]), name: textOf(plan["name"]) } };
}
