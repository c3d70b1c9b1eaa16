import type { QueryClient } from "@tanstack/react-query";

const mostKept = 4;

/** The queries of the pages that were used last, the newest first. */
let used: readonly string[] = [];

/** Marks a page as just used, and drops the texts of those that nobody has looked at for long. */
export function touchPageQuery(client: QueryClient, hash: string): void {
  const cache = client.getQueryCache();
  const all = [hash, ...used.filter((one) => one !== hash)];
  const onScreen = all.slice(mostKept).filter((one) => {
    const query = cache.get(one);
    if (query && query.getObserversCount() === 0) cache.remove(query);
    return query && query.getObserversCount() > 0;
  });
  used = [...all.slice(0, mostKept), ...onScreen];
}
