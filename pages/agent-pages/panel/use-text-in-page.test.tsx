import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { act, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { expect, test } from "vitest";
import { useTextInPage } from "./use-text-in-page.tsx";

test("what was typed into several pages goes once the chat is left, and not while one of them keeps the person there", async () => {
  function PageWithText({ title }: { readonly title: string }) {
    const [hasText, setText] = useState(false);
    const page = { path: title, title, revisionId: "1", newestId: "1", onChoose: () => undefined };
    const { question } = useTextInPage({ ...page, hasText, letGo: () => setText(false) });
    return (
      <>
        <button onClick={() => setText(true)}>{hasText ? `${title} holds text` : `Write ${title}`}</button>
        {question}
      </>
    );
  }
  const component = () => (
    <QueryClientProvider client={new QueryClient()}>
      <PageWithText title="Brief" />
      <PageWithText title="Prices" />
    </QueryClientProvider>
  );
  const history = createMemoryHistory({ initialEntries: ["/"] });
  const router = createRouter({ routeTree: createRootRoute({ component }), history });
  await act(async () => render(<RouterProvider router={router} />));
  for (const title of ["Brief", "Prices"]) await userEvent.click(screen.getByText(`Write ${title}`));
  const state = () => [router.state.location.pathname, screen.queryAllByText(/holds text$/).length];
  const answer = async (title: string, way: string) => {
    await screen.findByRole("dialog", { name: `Discard your changes to ${title}?` });
    await userEvent.click(screen.getByRole("button", { name: way }));
  };

  void router.navigate({ to: "/sessions" });
  await answer("Brief", "Discard");
  await answer("Prices", "Keep editing");
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
  expect(state()).toEqual(["/", 2]);

  void router.navigate({ to: "/sessions" });
  await answer("Brief", "Discard");
  await answer("Prices", "Discard");
  await waitFor(() => expect(state()).toEqual(["/sessions", 0]));
});
