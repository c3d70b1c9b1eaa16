import type { ReactElement, ReactNode } from "react";
import { ErrorNotice, type ErrorNoticeVariant } from "./error-notice.tsx";

/** What of a query these need, so that any query of the cache fits. */
interface QueryLike {
  readonly isPending: boolean;
  readonly isError: boolean;
  readonly isFetching: boolean;
  readonly data?: unknown;
  readonly error: unknown;
  readonly refetch: () => unknown;
}

interface QueryStateProps {
  readonly query: QueryLike;
  readonly pending: ReactNode;
  readonly empty?: ReactNode;
  readonly isEmpty?: boolean;
  readonly error?: ErrorNoticeVariant;
  readonly children: ReactNode;
}

/** Picks between loading, failure, nothing there, and the content. */
export function QueryState({
  query,
  pending,
  empty,
  isEmpty = false,
  error = "inline",
  children,
}: QueryStateProps) {
  if (query.isPending) return pending;
  if (query.isError) {
    return (
      <ErrorNotice variant={error} error={query.error} retry={query.refetch} retrying={query.isFetching} />
    );
  }
  return isEmpty && empty !== undefined ? empty : children;
}

/** The page's failure, when one of its queries failed and has nothing to show. */
export function FirstQueryError(...queries: readonly QueryLike[]): ReactElement | undefined {
  const failed = queries.filter((query) => query.isError && query.data === undefined);
  const [first] = failed;
  if (!first) return undefined;
  return (
    <ErrorNotice
      variant="page"
      error={first.error}
      retry={() => {
        for (const query of failed) void query.refetch();
      }}
      retrying={failed.some((query) => query.isFetching)}
    />
  );
}
