/*
 * Checks that the state of a retry outlives the button that sent it. The same box is mounted three
 * times over one query client: before the message, after coming back, and after a later run.
 */
import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { SessionClientContext } from "~/pages/threads/session-client.ts";
import { ExplanationBox } from "./explanation-box.tsx";

test("who has told a task to try again finds that they have when they come back to the chat", async () => {
  const sendMessage = vi.fn(async () => ({}));
  // Shared by all three mounts; a new client for each would start without any memory of the
  // request.
  const queries = new QueryClient();
  // The end of the run is part of the request's key, so a new value stands for a new run.
  const open = (endedAt = 1) =>
    render(
      <QueryClientProvider client={queries}>
        <SessionClientContext value={{ sendMessage } as never}>
          <ExplanationBox
            what="It stopped."
            again={{ workspaceId: "w", taskId: "t", endedAt, isPast: false }}
          />
        </SessionClientContext>
      </QueryClientProvider>,
    );
  const button = () => screen.getByRole<HTMLButtonElement>("button", { name: "Try again" });
  const chat = open();
  await userEvent.click(button());
  await vi.waitFor(() => expect(button().disabled).toBe(true));
  chat.unmount();
  const again = open();
  expect(button().disabled).toBe(true);
  again.unmount();
  // Same task, later end: the button is free again.
  open(2);
  expect(button().disabled).toBe(false);
});
