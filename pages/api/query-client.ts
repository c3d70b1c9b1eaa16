import {
  MutationCache,
  onlineManager,
  QueryCache,
  QueryClient,
  type DefaultError,
  type DefaultedQueryObserverOptions,
  type FetchQueryOptions,
  type InvalidateOptions,
  type InvalidateQueryFilters,
  type Query,
  type QueryClientConfig,
  type QueryKey,
  QueryObserver,
  type QueryObserverOptions,
} from "@tanstack/react-query";
import { hasRetryAfter, isConnectionLost, queryRetryAfter } from "./errors.ts";
import { refetchAfterRefusal } from "./refetch-all.ts";
import { quietTries } from "./repeat.ts";

const defaultRetries = 3;
const firstDelayMs = 1000;
const longestDelayMs = 30_000;
const lostDelayMs = 300;

/**
 * The cache of server data. When the service asks to come back later, a query that somebody watches
 * waits exactly that long, as often as it is asked, and keeps its ordinary retries for other failures. A query without
 * retries takes the first answer that it gets; a call that was lost is none.
 */
export class AppQueryClient extends QueryClient {
  /** Retries the service asked for, which don't count. */
  readonly #uncounted = new WeakMap<object, number>();

  constructor(config: QueryClientConfig = {}) {
    const mutationCache = new MutationCache({
      onError: (error, _input, _result, _mutation, { client }) => refetchAfterRefusal(client, error),
    });
    const queryCache = new QueryCache({
      onError: (error, { queryKey }) => refetchAfterRefusal(this, error, queryKey),
    });
    super({ mutationCache, queryCache, ...config });
  }

  override defaultQueryOptions<
    TQueryFnData = unknown,
    TError = DefaultError,
    TData = TQueryFnData,
    TQueryData = TQueryFnData,
    TQueryKey extends QueryKey = QueryKey,
    TPageParam = never,
  >(
    options:
      | QueryObserverOptions<TQueryFnData, TError, TData, TQueryData, TQueryKey, TPageParam>
      | DefaultedQueryObserverOptions<TQueryFnData, TError, TData, TQueryData, TQueryKey>,
  ): DefaultedQueryObserverOptions<TQueryFnData, TError, TData, TQueryData, TQueryKey> {
    const defaulted = super.defaultQueryOptions(options);
    if (options._defaulted) return defaulted;

    const { retry = defaultRetries, retryDelay } = defaulted;
    const query = (): Query | undefined => this.getQueryCache().get(defaulted.queryHash);
    const heldDelay = (error: unknown): number | undefined =>
      query()?.isActive() ? queryRetryAfter(error) : undefined;
    const counted = (failures: number): number => {
      const current = query();
      return failures && failures - ((current && this.#uncounted.get(current)) ?? 0);
    };

    defaulted.retry = (failures, error) => {
      const current = query();
      if (current && failures === 0) this.#uncounted.delete(current);
      if (heldDelay(error) !== undefined) {
        if (current) this.#uncounted.set(current, (this.#uncounted.get(current) ?? 0) + 1);
        return true;
      }
      const count = counted(failures);
      if (retry === false) return isLostHere(error) && count < quietTries;
      if (typeof retry === "function") return retry(count, error);
      return retry === true || count < retry;
    };
    defaulted.retryDelay = (failures, error) => {
      const held = heldDelay(error);
      if (held !== undefined) return held;
      const count = counted(failures);
      if (retry === false) return lostDelayMs * 2 ** count;
      if (typeof retryDelay === "function") return retryDelay(count, error);
      return retryDelay ?? Math.min(firstDelayMs * 2 ** count, longestDelayMs);
    };
    return defaulted;
  }

  /**
   * A reading that was sent before a change doesn't know of it. First readings, and those that nobody watches, don't begin
   * anew at once: they count as old when they are there.
   */
  override async invalidateQueries<TTaggedQueryKey extends QueryKey = QueryKey>(
    filters?: InvalidateQueryFilters<TTaggedQueryKey>,
    options: InvalidateOptions = {},
  ): Promise<void> {
    const isFirst = ({ state }: Query): boolean => state.data === undefined;
    const again = ({ queryKey }: Query): Promise<void> =>
      super.invalidateQueries({ queryKey, exact: true }, options);
    const begun = { ...filters, fetchStatus: "fetching" } as const;
    const early = options.cancelRefetch === false ? [] : this.getQueryCache().findAll(begun);
    const watched = early.filter((query) => query.isActive() && isFirst(query));
    for (const query of early.filter((one) => !one.isActive()))
      void query.promise?.then(
        () => again(query),
        () => undefined,
      );
    await super.invalidateQueries(filters, options);
    await Promise.all(watched.filter((query) => !isFirst(query)).map(again));
  }

  /**
   * Rejects as soon as the service asks to come back later; the query itself may go on trying. A view that shares the query
   * may leave meanwhile: that ends a query only when nobody else waits for it.
   */
  override fetchQuery<
    TQueryFnData,
    TError = DefaultError,
    TData = TQueryFnData,
    TQueryKey extends QueryKey = QueryKey,
    TPageParam = never,
  >(options: FetchQueryOptions<TQueryFnData, TError, TData, TQueryKey, TPageParam>): Promise<TData> {
    const result = super.fetchQuery(options);
    const cache = this.getQueryCache();
    const query = cache.find({ queryKey: options.queryKey, exact: true });
    if (!query) return result;
    const leave = new QueryObserver(this, { ...options, enabled: false }).subscribe(() => undefined);

    return new Promise((resolve, reject) => {
      const check = (): void => {
        const { fetchStatus, fetchFailureReason } = query.state;
        if (fetchStatus !== "fetching" || !hasRetryAfter(fetchFailureReason)) return;
        stop();
        reject(fetchFailureReason);
      };
      const stop = cache.subscribe((event) => {
        if (event.query === query) check();
      });
      result
        .finally(() => {
          stop();
          leave();
        })
        .then(resolve, reject);
      check();
    });
  }
}

/** Without a network, the next call would be lost as well. */
function isLostHere(error: unknown): boolean {
  return onlineManager.isOnline() && isConnectionLost(error);
}
