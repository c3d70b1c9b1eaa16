import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { useEffect, useMemo, useRef, useState } from "react";
import { isConnectionLost } from "~/pages/api/errors.ts";
import { useRequest } from "~/pages/api/use-request.ts";
import { useDeadline } from "~/pages/base/use-deadline.ts";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import {
  awaitPayment,
  changePayment,
  forgetPayment,
  type Payment,
  paymentKey,
  usePayments,
} from "./payments.ts";

type PaymentOf<Kind> = Extract<Payment, { readonly kind: Kind }>;

interface PaymentOptions<Kind, Choice> {
  readonly kind: Kind;
  readonly organizationId: string;
  /** Leads to the payment, and gives what to wait for; nothing when nothing is to be paid. */
  readonly begin: (choice: Choice, attempt: Attempt) => Promise<PaymentOf<Kind> | undefined>;
  /** What didn't happen when that failed. */
  readonly failureText: string;
  /** What is said instead when an order broke off that may have been carried out. */
  readonly doubtText?: string;
  /** Whether the dialog opens by itself. */
  readonly opensItself?: (isAwaited: boolean) => boolean;
  readonly onClose?: () => void;
}

interface Attempt {
  /** The dialog was closed. */
  readonly signal: AbortSignal;
  /** Called before the order is sent: closing the dialog then gives up nothing, and nobody orders a second time. */
  readonly commit: () => void;
}

/** No payment page closes sooner after it was opened. */
const shortestCheckoutMs = 10 * 60_000;

/**
 * The dialog of a payment, from the choice until what was paid for has arrived. The payment itself belongs to its
 * organization: whoever leaves the page and comes back finds it as it was, and begins no second one.
 */
export function usePayment<Kind extends Payment["kind"], Choice>(options: PaymentOptions<Kind, Choice>) {
  const { kind, organizationId, begin, failureText, doubtText = failureText, opensItself, onClose } = options;
  const isHere = useIsHere();
  const notice = useRef<HTMLDivElement>(null);
  const tellLate = useLateFailure(notice);
  const [error, setError] = useState<unknown>();
  const own = usePayments().filter(
    (one): one is PaymentOf<Kind> => one.kind === kind && one.organizationId === organizationId,
  );
  const awaited = own.find(({ isClosed }) => !isClosed);
  const earlier = own.findLast(({ isClosed, isOvertaken, checkout }) => isClosed && !isOvertaken && checkout);
  const key = awaited && paymentKey(awaited);

  /** What the person last wanted of the dialog. */
  const [wish, setWish] = useState<boolean>();
  const mayOpen = opensItself?.(awaited !== undefined) ?? false;
  if (wish === false && !mayOpen) setWish(undefined);
  const isOpen = wish ?? mayOpen;

  const request = useRequest({
    about: [kind, organizationId],
    async send({ choice, attempt }: ReturnType<typeof newAttempt<Choice>>) {
      const { signal } = attempt;
      try {
        const payment = await begin(choice, attempt);
        // By the time that the dialog was closed, the browser may have been on its way to the page.
        if (payment) awaitPayment({ ...payment, isClosed: signal.aborted });
        else if (isHere.current) close();
      } catch (failure) {
        if (!signal.aborted) throw failure;
      }
    },
    onError(failure, { isOrdered }) {
      setError(failure);
      tellLate(isOrdered() && isConnectionLost(failure) ? doubtText : failureText, failure);
    },
  });
  const { sent, isPending } = request;
  const submitting = isPending ? sent?.choice : undefined;

  const close = (): void => {
    setWish(false);
    setError(undefined);
    if (!isPending || sent?.giveUp()) request.forget();
    if (key && awaited.isPaid) forgetPayment(key);
    else if (key) changePayment(key, { isClosed: true });
    onClose?.();
  };
  useDeadline(isOpen && !awaited?.isPaid ? awaited?.until : undefined, () => {
    setWish(true);
    if (key) changePayment(key, { isClosed: true, isExpired: true });
  });
  useEffect(() => {
    if (!isOpen || !key) return undefined;
    changePayment(key, { isShown: true });
    return () => changePayment(key, { isShown: false });
  }, [isOpen, key]);

  const now = useMemo(
    () => ({
      /** What was chosen, until there is something to wait for. */
      submitting,
      awaited,
      /** Its dialog was closed, and it may have been paid all the same. */
      earlier,
      error,
    }),
    [submitting, awaited, earlier, error],
  );
  // It stays the same while the dialog fades away.
  const shown = useClosingValue(isOpen ? now : undefined) ?? now;
  return {
    ...shown,
    isOpen,
    open: () => {
      // Of what failed without the dialog, a toast has told.
      setError(undefined);
      setWish(true);
    },
    close,
    start: (choice: Choice): Promise<boolean> => {
      setError(undefined);
      return request.start(newAttempt(choice));
    },
    /** Belongs to where the error stands. */
    notice,
  };
}

function newAttempt<Choice>(choice: Choice) {
  const dialog = new AbortController();
  let isCommitted = false;
  const attempt: Attempt = {
    signal: dialog.signal,
    commit: () => {
      isCommitted = true;
    },
  };
  return {
    choice,
    attempt,
    isOrdered: () => isCommitted,
    /** Tells whether it could still be given up. */
    giveUp: (): boolean => {
      if (!isCommitted) dialog.abort();
      return !isCommitted;
    },
  };
}

/** When a payment page that has just been opened closes. A clock that is ahead would have it closed already. */
export function checkoutEnd(expiresAt: Timestamp | undefined): number {
  const now = Date.now();
  return expiresAt ? Math.max(timestampMs(expiresAt), now + shortestCheckoutMs) : now;
}
