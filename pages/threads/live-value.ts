import {
  replaceEqualDeep,
  skipToken,
  useQuery,
  type QueryClient,
  type QueryKey,
} from "@tanstack/react-query";
import { useState } from "react";

/** A value of the page's cache that a stream writes and nothing fetches. */
export interface LiveValue<Value> {
  readonly queryKey: QueryKey;
  readonly initial: Value;
}

// What streams write shares its structure already; comparing it again would cost as much as the thread is long.
const options = { staleTime: Infinity, gcTime: Infinity, structuralSharing: false } as const;

export function readLive<Value>(cache: QueryClient, { queryKey, initial }: LiveValue<Value>): Value {
  return cache.getQueryData<Value>(queryKey) ?? initial;
}

/** Readers hear of it only when it is another value than before. */
export function writeLive<Value>(cache: QueryClient, live: LiveValue<Value>, value: Value): void {
  if (cache.getQueryData<Value>(live.queryKey) === value) return;
  cache.setQueryDefaults(live.queryKey.slice(0, 1), options);
  cache.setQueryData<Value>(live.queryKey, () => value);
}

/** Draws again only when what was selected differs in its content. */
export function useLive<Value>(live: LiveValue<Value>): Value;
export function useLive<Value, Selected>(
  live: LiveValue<Value>,
  select: (value: Value) => Selected,
): Selected;
export function useLive<Value>(
  { queryKey, initial }: LiveValue<Value>,
  select?: (value: Value) => unknown,
): unknown {
  const [keepEqual] = useState(equalKeeper);
  const pick = (value: Value): unknown => (select ? keepEqual(select(value)) : value);
  const { data } = useQuery<Value, Error, unknown>({
    ...options,
    queryKey,
    queryFn: skipToken,
    notifyOnChangeProps: ["data"],
    select: pick,
  });
  return data === undefined ? pick(initial) : data;
}

/** Gives the last value, or the parts of it, again for as long as the next one says the same. */
function equalKeeper(): (next: unknown) => unknown {
  let last: unknown;
  return (next) => (last = replaceEqualDeep(last, next));
}
