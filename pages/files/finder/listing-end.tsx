import type { UseInfiniteQueryResult } from "@tanstack/react-query";
import { Button } from "~/pages/ui/button.tsx";
import { MoreButton } from "~/pages/ui/more-button.tsx";

/** Below the folders that are listed: the way to those that aren't. */
export function ListingEnd({ listing }: { readonly listing: UseInfiniteQueryResult }) {
  const { isError, isFetching, hasNextPage, refetch, fetchNextPage } = listing;
  if (isError)
    return (
      <Button variant="secondary" size="xs" pending={isFetching} onClick={() => void refetch()}>
        Try again
      </Button>
    );
  if (!hasNextPage) return null;
  return (
    <MoreButton variant="quiet" size="xs" disabled={isFetching} onClick={() => void fetchNextPage()}>
      Load more
    </MoreButton>
  );
}
