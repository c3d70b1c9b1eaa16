/*
 * Checks where a refused change is told: in the hook's own error while its owner is mounted, and
 * in a toast once the owner has gone. Both halves use the same refusal and the same cache.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { Toaster } from "~/pages/ui/toast.tsx";
import { usePendingSwitches } from "./pending-switches.ts";

test("a switch that didn’t change goes back, and says so to whoever has closed its dialog", async () => {
  const cache = new QueryClient();
  const refuse = () => Promise.reject(new Error("busy"));
  // The body stays in the document throughout, so only the unmounting sets the two halves apart.
  const list = { current: document.body };
  const open = () =>
    renderHook(() => usePendingSwitches("Who may use Studio Mac", refuse, [], list), {
      wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
    });
  render(<Toaster />);

  const stays = open();
  act(() => stays.result.current.flip("jo", false));
  await waitFor(() => expect(stays.result.current.error).toBeTruthy());
  // The choice is dropped after the error is set, once the change has settled.
  await waitFor(() => expect(stays.result.current.pending.size).toBe(0));
  expect(screen.queryByText("Who may use Studio Mac didn’t change")).toBeNull();

  const leaves = open();
  act(() => leaves.result.current.flip("jo", false));
  // Unmounts before the refusal has been handled, as when a dialog closes right after a click.
  leaves.unmount();
  await screen.findAllByText("Who may use Studio Mac didn’t change");
});
