import type { Payment } from "./payments.ts";

interface EarlierCheckoutProps {
  /** The last one that was left before anything had arrived. */
  readonly payment: Payment | undefined;
  readonly children: string;
}

/** Keeps somebody whose payment takes a while from paying again. */
export function EarlierCheckout({ payment, children }: EarlierCheckoutProps) {
  if (!payment) return null;
  return (
    <p role="status" className="text-sm text-fg-secondary">
      {payment.isExpired && "The checkout has closed. "}
      {children}
    </p>
  );
}
