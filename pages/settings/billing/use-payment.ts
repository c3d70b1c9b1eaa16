import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  type QueryClient,
  type QueryKey,
  useQuery,
  useQueryClient,
  type UseQueryOptions,
} from "@tanstack/react-query";
import { useState } from "react";
import { isFinalError } from "~/pages/api/errors.ts";
import { hasRequest, useRequest } from "~/pages/api/use-request.ts";
import { wait } from "~/pages/api/wait.ts";
import { useDeadline } from "~/pages/base/use-deadline.ts";
import { toast } from "~/pages/ui/toast.tsx";

/** What is paid for in the browser, until the service has it. */
export interface AwaitedPayment {
  /** When its payment page closes, if it does. */
  readonly until: Date | undefined;
  /** The page that was opened for it; `opened` tells that the browser shows it. An invoice has none. */
  readonly checkout?: { readonly url: string; readonly opened: boolean };
}

interface PaymentOptions<Choice, Awaited extends AwaitedPayment, Data, Key extends QueryKey> {
  readonly about: readonly [kind: string, organizationId: string];
  /** Leads to the payment, and gives what to wait for; nothing when nothing is to be paid. */
  readonly begin: (choice: Choice, signal: AbortSignal) => Promise<Awaited | undefined>;
  /** What tells whether it has arrived. It is asked again and again while somebody waits for that. */
  readonly query: UseQueryOptions<Data, Error, Data, Key>;
  readonly hasArrived: (awaited: Awaited, data: Data | undefined) => boolean;
  /** Somebody looks at it. */
  readonly isShown: boolean;
  /** What tells whoever closed the dialog, and paid all the same, that it has arrived. */
  readonly lateText: (awaited: Awaited) => string;
}

interface Attempt<Choice> {
  readonly choice: Choice;
  readonly giveUp: AbortController;
}

/** No payment page closes sooner after it was opened. */
const shortestCheckoutMs = 10 * 60_000;
const pollMs = 2000;
const firstLatePollMs = 5000;
const longestLatePollMs = 60_000;

/**
 * A payment from its start until it has arrived, ran out of time or was given up. It belongs to its organization, so that
 * whoever leaves the page and comes back finds it as it was, and begins no second one.
 */
export function usePayment<Choice, Awaited extends AwaitedPayment, Data, Key extends QueryKey>(
  options: PaymentOptions<Choice, Awaited, Data, Key>,
) {
  const { about, begin, query, hasArrived, isShown } = options;
  const queries = useQueryClient();
  const [hasClosed, setClosed] = useState(false);
  const request = useRequest({
    about,
    send: async ({ choice, giveUp: { signal } }: Attempt<Choice>) => {
      try {
        const awaited = await begin(choice, signal);
        return signal.aborted ? undefined : awaited;
      } catch (error) {
        if (signal.aborted) return undefined;
        throw error;
      }
    },
  });
  const { sent, isPending, error, answer: awaited } = request;
  const { data } = useQuery({
    ...query,
    refetchInterval: ({ state }) => (isShown && awaited && !hasArrived(awaited, state.data) ? pollMs : false),
  });
  const isPaid = !!awaited && hasArrived(awaited, data);
  useDeadline(isShown && !isPaid ? awaited?.until?.getTime() : undefined, () => {
    setClosed(!!awaited?.checkout);
    request.forget();
  });
  return {
    data,
    start: (choice: Choice) => {
      setClosed(false);
      return request.start({ choice, giveUp: new AbortController() });
    },
    /** What was chosen, until there is something to wait for. */
    submitting: isPending ? sent?.choice : undefined,
    error,
    awaited,
    isPaid,
    /** The payment page closed before anything had arrived. */
    hasClosed,
    giveUp: () => sent?.giveUp.abort(),
    /** For when the dialog has faded away: what it showed stays until then. */
    forget: () => {
      setClosed(false);
      request.forget();
      if (awaited && !isPaid) void tellLate(queries, options, awaited);
    },
  };
}

/** When a payment page that has just been opened closes. A clock that is ahead would have it closed already. */
export function checkoutEnd(expiresAt: Timestamp | undefined): Date {
  const now = Date.now();
  return new Date(expiresAt ? Math.max(timestampMs(expiresAt), now + shortestCheckoutMs) : now);
}

/**
 * The payment page stays open in the browser when the dialog closes. Whoever pays there all the same mustn't take that for
 * lost, and pay again.
 */
async function tellLate<Choice, Awaited extends AwaitedPayment, Data, Key extends QueryKey>(
  queries: QueryClient,
  { about, query, hasArrived, lateText }: PaymentOptions<Choice, Awaited, Data, Key>,
  awaited: Awaited,
): Promise<void> {
  let waitMs = firstLatePollMs;
  while (awaited.until && Date.now() < awaited.until.getTime()) {
    await wait(waitMs);
    waitMs = Math.min(waitMs * 2, longestLatePollMs);
    // The next purchase tells of it.
    if (hasRequest(queries, about)) return;
    try {
      const latest = await queries.fetchQuery({ ...query, staleTime: 0 });
      if (!hasArrived(awaited, latest)) continue;
      toast(lateText(awaited), { stays: true });
      void queries.invalidateQueries({ queryKey: query.queryKey });
      return;
    } catch (error) {
      if (isFinalError(error)) return;
    }
  }
}
