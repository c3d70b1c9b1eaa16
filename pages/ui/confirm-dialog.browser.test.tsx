/*
 * Runs the confirm dialog in a real browser through typing, confirming, failing and closing. Two
 * tests go through Ask, which holds the open state, so a close the dialog asks for really takes it
 * away. The last one drives the open prop from outside to cover a close the dialog had no part in.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { render } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { ConfirmDialog } from "./confirm-dialog.tsx";
import "./styles.css";
import { TooltipProvider } from "./tooltip.tsx";

interface AskProps {
  readonly onConfirm: () => unknown;
  readonly load?: () => Promise<string>;
}

function Ask({ onConfirm, load = () => Promise.resolve("") }: AskProps) {
  const [open, setOpen] = useState(true);
  // Keeps one query in use, so there is something to fetch anew once the step is done.
  useQuery({ queryKey: ["organizations"], queryFn: load });
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={setOpen}
      title="Delete studio?"
      confirmation="studio"
      confirmationKind="the handle"
      action="Delete"
      onConfirm={onConfirm}
    />
  );
}

function ask(props: AskProps, client = new QueryClient()) {
  return render(
    <QueryClientProvider client={client}>
      <TooltipProvider>
        <Ask {...props} />
      </TooltipProvider>
    </QueryClientProvider>,
  );
}

test("only the exact word confirms; a failure stays to be read, with the word", async () => {
  // Holds the reject function of the promise once onConfirm has run, so the test decides when the
  // step fails.
  let fail: (error: Error) => void = () => {};
  const onConfirm = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)));
  const { findByRole, getByRole, findByLabelText } = ask({ onConfirm });
  const field = await findByLabelText("Type the handle studio to confirm.");
  // One differs in case and the other by a trailing space; the comparison is exact, so Enter does
  // nothing for either.
  for (const typed of ["Studio", "studio "]) {
    await userEvent.fill(field, typed);
    await userEvent.keyboard("{Enter}");
    expect(getByRole("button", { name: "Delete" })).toHaveProperty("disabled", true);
  }
  expect(onConfirm).not.toHaveBeenCalled();

  await userEvent.fill(field, "studio");
  await userEvent.keyboard("{Enter}");
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith("studio");
  // The step is still running here, so Escape must not close the dialog; otherwise the failure
  // below would have nowhere to appear.
  await userEvent.keyboard("{Escape}");
  fail(new ConnectError("This organization still has an open invoice.", Code.FailedPrecondition));
  expect((await findByRole("alert")).textContent).toBe("This organization still has an open invoice.");
  expect(field).toHaveProperty("value", "studio");
});

test.each([
  ["the server puts off", new ConnectError("Down", Code.Unavailable, { "retry-after": "600" })],
  ["nobody answers for", new ConnectError("Down", Code.Unavailable)],
])("it closes once the step is done, even while %s what is fetched anew", async (_, failure) => {
  // The first load takes the one good answer. After that pop gives undefined and every further
  // load fails, so the refetch after the step can't succeed.
  const answers = [Promise.resolve("Studio")];
  const load = vi.fn(() => answers.pop() ?? Promise.reject(failure));
  const { findByLabelText, queryByRole } = ask({ onConfirm: async () => {}, load }, new AppQueryClient());
  await userEvent.fill(await findByLabelText(/^Type/), "studio");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(queryByRole("dialog")).toBeNull());
  // Had it waited, three more tries would have been made.
  expect(load.mock.calls.length).toBeLessThan(5);
});

test("a word that was typed is gone the next time, also when the caller closed the dialog", async () => {
  const dialog = (open: boolean) => (
    <QueryClientProvider client={new QueryClient()}>
      <TooltipProvider>
        <ConfirmDialog
          open={open}
          onOpenChange={() => {}}
          title="Delete studio?"
          confirmation="studio"
          action="Delete"
          onConfirm={() => {}}
        />
      </TooltipProvider>
    </QueryClientProvider>
  );
  const { findByLabelText, rerender } = render(dialog(true));
  await userEvent.fill(await findByLabelText(/^Type/), "studio");
  // Nothing was submitted and onOpenChange does nothing, so the word can be cleared only by the
  // dialog noticing that open turned false.
  rerender(dialog(false));
  rerender(dialog(true));
  expect(await findByLabelText(/^Type/)).toHaveProperty("value", "");
});
