/*
 * Runs the name and handle fields with save functions of its own, to pin what a handle becomes
 * while it is typed, that one save holds up the other, and that a refusal doesn't outlive the
 * form. `show` renders both fields with the same starting texts and hands back their controls.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { NameAndHandleFields } from "./identity-text-field.tsx";

/**
 * A test passes its own client to render twice over the same one, like somebody who leaves the
 * page and returns.
 */
function show(onSave: (name: string, slug: string) => Promise<unknown>, queries = new QueryClient()) {
  const { unmount } = render(
    <QueryClientProvider client={queries}>
      <NameAndHandleFields name="Acme" slug="acme" invalidates={[]} onSave={onSave} />
    </QueryClientProvider>,
  );
  return {
    leave: unmount,
    saveName: screen.getByRole("button", { name: "Save name" }),
    saveHandle: screen.getByRole<HTMLButtonElement>("button", { name: "Save handle" }),
    handle: screen.getByLabelText<HTMLInputElement>("Handle"),
  };
}

test("a handle is written as it will be saved, and not before it is long enough", async () => {
  const onSave = vi.fn(async (_name: string, _slug: string) => {});
  const { saveHandle, handle } = show(onSave);
  await userEvent.clear(handle);
  await userEvent.type(handle, "Ac");
  // Two characters are one short of the handle's minimum.
  expect(saveHandle.disabled).toBe(true);
  await userEvent.type(handle, "me Studio!");
  // The last hyphen stays while typing, since more may follow it, and is trimmed only from what is
  // saved.
  expect(handle.value).toBe("acme-studio-");
  await userEvent.click(saveHandle);
  expect(onSave).toHaveBeenCalledExactlyOnceWith("Acme", "acme-studio");
});

test("one text is saved at a time", async () => {
  let finish = () => {};
  const saving = new Promise<void>((resolve) => (finish = resolve));
  const { saveName, saveHandle, handle } = show(() => saving);
  await userEvent.type(screen.getByLabelText("Name"), " Studio");
  await userEvent.type(handle, "-studio");
  // Shows that the handle could be saved by itself, so that it is the name's save that blocks it
  // below.
  expect(saveHandle.disabled).toBe(false);
  await userEvent.click(saveName);
  expect(saveHandle.disabled).toBe(true);
  finish();
  await waitFor(() => expect(saveHandle.disabled).toBe(false));
});

test("why a handle was refused is gone with it for whoever comes back", async () => {
  const queries = new QueryClient();
  const refuse = async () => {
    throw new Error("This handle is taken.");
  };
  const { saveHandle, handle, leave } = show(refuse, queries);
  await userEvent.type(handle, "-studio");
  await userEvent.click(saveHandle);
  await screen.findByRole("alert");
  leave();
  // The edit went with the first form, so the stored handle is back, although both forms share a
  // client.
  expect(show(refuse, queries).handle.value).toBe("acme");
  expect(screen.queryByRole("alert")).toBeNull();
});
