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

type AskProps = { readonly onConfirm: () => unknown; readonly load?: () => Promise<string> };

function Ask({ onConfirm, load = () => Promise.resolve("") }: AskProps) {
  const [open, setOpen] = useState(true);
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
  let fail: (error: Error) => void = () => {};
  const onConfirm = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)));
  const { findByRole, getByRole, findByLabelText } = ask({ onConfirm });
  const field = await findByLabelText("Type the handle studio to confirm.");
  for (const typed of ["Studio", "studio "]) {
    await userEvent.fill(field, typed);
    await userEvent.keyboard("{Enter}");
    expect(getByRole("button", { name: "Delete" })).toHaveProperty("disabled", true);
  }
  expect(onConfirm).not.toHaveBeenCalled();

  await userEvent.fill(field, "studio");
  await userEvent.keyboard("{Enter}");
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith("studio");
  await userEvent.keyboard("{Escape}");
  fail(new ConnectError("This organization still has an open invoice.", Code.FailedPrecondition));
  expect((await findByRole("alert")).textContent).toBe("This organization still has an open invoice.");
  expect(field).toHaveProperty("value", "studio");
});

test("it closes once the step is done, even while the server puts off what is fetched anew", async () => {
  const answers = [Promise.resolve("Studio")];
  const maintenance = new ConnectError("Down for maintenance", Code.Unavailable, { "retry-after": "600" });
  const load = vi.fn(() => answers.pop() ?? Promise.reject(maintenance));
  const { findByLabelText, queryByRole } = ask({ onConfirm: async () => {}, load }, new AppQueryClient());
  await userEvent.fill(await findByLabelText(/^Type/), "studio");
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(queryByRole("dialog")).toBeNull());
  expect(load).toHaveBeenCalledTimes(2);
});
