import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { useRequest } from "./use-request.ts";

test("a request is known by its subject: to every screen, and until it has arrived no second one begins", async () => {
  const cache = new QueryClient();
  const sent: string[] = [];
  let settle: (error?: Error) => void = () => undefined;
  const open = (id: string) =>
    renderHook(
      () =>
        useRequest({
          about: ["answer", id],
          send: (text: string) => {
            sent.push(text);
            return new Promise<void>((resolve, reject) => {
              settle = (error) => (error ? reject(error) : resolve());
            });
          },
        }),
      {
        wrapper: ({ children }: { readonly children: ReactNode }) => (
          <QueryClientProvider client={cache}>{children}</QueryClientProvider>
        ),
      },
    );
  const first = open("film");
  await act(async () => {
    void first.result.current.start("Yes");
    void first.result.current.start("No");
  });
  first.unmount();
  const { result } = open("film");
  const { result: other } = open("poster");
  expect(result.current).toMatchObject({ sent: "Yes", isPending: true });
  expect(other.current.sent).toBeUndefined();
  await act(async () => void result.current.start("No"));
  expect(sent).toEqual(["Yes"]);

  settle(new Error("lost"));
  await waitFor(() => expect(result.current).toMatchObject({ sent: undefined, error: { message: "lost" } }));
  await act(async () => void result.current.start("No"));
  settle();
  await waitFor(() => expect(result.current).toMatchObject({ sent: "No", isSuccess: true, error: null }));
  expect(sent).toEqual(["Yes", "No"]);
});
