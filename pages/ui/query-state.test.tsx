import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { render } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { FirstQueryError, QueryState } from "./query-state.tsx";

test("a query that fails says why, and shows its content once it is tried again", async () => {
  const refused = new ConnectError("This space was deleted.", Code.NotFound);
  const load = vi.fn().mockRejectedValueOnce(refused).mockResolvedValue("Renders");
  function Screen() {
    const query = useQuery({ queryKey: ["space"], queryFn: load, retry: false });
    return (
      <QueryState query={query} pending="Loading">
        {query.data}
      </QueryState>
    );
  }
  const { findByRole, findByText, getByText } = render(
    <QueryClientProvider client={new QueryClient()}>
      <Screen />
    </QueryClientProvider>,
  );
  getByText("Loading");
  expect((await findByRole("alert")).textContent).toContain("This space was deleted.");
  await userEvent.click(getByText("Try again"));
  await findByText("Renders");
});

test("a page fails only for a query that has nothing to show, and tries only those again", async () => {
  const query = (data?: string) => ({
    isPending: false,
    isError: true,
    isFetching: false,
    error: undefined,
    data,
    refetch: vi.fn(),
  });
  const [empty, kept] = [query(), query("earlier")];
  expect(FirstQueryError(kept)).toBeUndefined();
  const { getByText } = render(FirstQueryError(kept, empty));
  await userEvent.click(getByText("Try again"));
  expect([empty.refetch.mock.calls.length, kept.refetch.mock.calls.length]).toEqual([1, 0]);
});
