import { listedAtOnce } from "~/packages/agreed/limits.ts";

/** One page of a list. The token names the last item given, so that a list may change between pages. */
export function pageOf<Item>(
  items: readonly Item[],
  size: number,
  token: string,
  idOf: (item: Item) => string,
): { readonly page: Item[]; readonly nextPageToken: string } {
  const start = token === "" ? 0 : items.findIndex((item) => idOf(item) === token) + 1;
  const page = items.slice(start, start + Math.min(Math.max(size || 50, 1), listedAtOnce));
  const last = page.at(-1);
  return { page, nextPageToken: last && start + page.length < items.length ? idOf(last) : "" };
}
