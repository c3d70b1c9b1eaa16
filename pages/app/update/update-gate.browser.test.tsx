/*
 * Plays the engine through an in-memory transport, and checks what the update button, the gate and
 * the menu make of each phase. A test sets the engine's state and wakes the stream, which then
 * sends that state to the page. The engine and the page's modules are shared by both tests, so
 * each begins by setting a state of its own.
 */
import { createRouterTransport } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { render, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { AppUpdatePhase, AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { runMenuCommand, useMenuCommand, useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { Toaster } from "~/pages/ui/toast.tsx";
import { UpdateButton } from "../shell/account/update-button.tsx";
import { AppMenuCommands } from "../shell/app-menu-commands.tsx";
import { UpdateGate } from "./update-gate.tsx";
import "~/pages/ui/styles.css";

// The page reads its platform as it loads.
vi.hoisted(() => Object.defineProperty(window, "zumoDesktop", { value: { platform: "darwin" } }));
/**
 * Mock factories are lifted above the imports and can reach only what is lifted with them. Until
 * the stream first waits, telling does nothing.
 */
const engine = vi.hoisted(() => ({ update: {}, streams: 0, tell: () => {} }));
vi.mock("~/pages/api/app-transport.ts", () => ({
  appTransport: createRouterTransport(({ service }) => {
    service(AppUpdateService, {
      async *watchAppUpdate(_, { signal }) {
        engine.streams += 1;
        while (!signal.aborted) {
          yield { update: engine.update };
          // Waits until a test tells of a change, then sends whatever the state is by then. Two
          // changes made in one go may therefore arrive as one, with only the later state.
          await new Promise<void>((resolve) => (engine.tell = resolve));
        }
      },
      // Accepts the request and changes nothing: the phases move only when a test says so.
      installAppUpdate: () => ({}),
    });
  }),
}));

const { INSTALLING, READY } = AppUpdatePhase;
const commands = vi.fn<(name: string) => void>();

/**
 * Replaces the whole state, so a note or error that isn't given again is gone.
 */
function become(update: {
  phase: AppUpdatePhase;
  note?: string;
  error?: string;
  restarting?: boolean;
}): void {
  engine.update = { version: "1.1.0", ...update };
  engine.tell();
}

/**
 * Holds one of each thing that could still answer behind the cover: a shortcut, a menu command and
 * an open dialog. The dialog only records a wish to close and stays open.
 */
function App() {
  useShortcuts("app", undefined, { "app.search": () => commands("search") });
  useMenuCommand("help.feedback", () => commands("feedback"));
  return (
    <>
      <UpdateButton compact={false} />
      <input aria-label="Message" />
      <Dialog open onOpenChange={() => commands("close")} title="New Space">
        <input aria-label="Name" />
      </Dialog>
      <UpdateGate />
    </>
  );
}

test("an update covers the app only once it restarts, and then nothing behind it answers", async () => {
  become({ phase: READY });
  const router = createRouter({
    routeTree: createRootRoute({ component: App }),
    history: createMemoryHistory(),
  });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  const name = await screen.findByRole("textbox", { name: "Name" });
  const waits = "Waiting for work on this Mac to finish. New work waits until Zumo restarts.";
  become({ phase: INSTALLING, note: waits });
  await screen.findByText(waits);
  // Installing alone leaves the app usable: the field still takes text, and no cover has come.
  await userEvent.fill(name, "Kiln");
  expect(screen.queryByText("Updating Zumo")).toBeNull();
  // What fails this early is told at the button.
  become({ phase: READY, error: "Zumo couldn’t verify the update, so this version keeps running." });
  await screen.findByText(/^Zumo couldn’t verify/);
  expect(screen.queryByRole("alert")).toBeNull();

  become({ phase: INSTALLING, note: "Restarting Zumo…", restarting: true });
  const cover = await screen.findByRole("dialog", { name: "Updating Zumo" });
  // Being in the document isn't enough. The topmost element at the window's middle has to belong
  // to the cover, which puts it above the open dialog.
  const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  expect(cover.contains(middle)).toBe(true);
  // A second Escape would reach the dialog behind, had the first one closed the cover.
  for (const keys of ["{Meta>}k{/Meta}", "{Control>}k{/Control}", "{Escape}", "{Escape}", "x"])
    await userEvent.keyboard(keys);
  // False means that no handler took the command, although the app still has one registered.
  expect(runMenuCommand("help.feedback")).toBe(false);
  expect(commands).not.toHaveBeenCalled();
  expect(cover.isConnected).toBe(true);

  become({ phase: READY, error: "Save or discard your unsaved changes, then try again." });
  expect((await screen.findByRole("alert")).textContent).toMatch(/^Save or discard/);
  await userEvent.click(screen.getByRole("button", { name: "Not now" }));
  // Focus has to return to the field that had it before the cover came, as the next key is typed
  // without a click.
  await waitFor(() => expect(document.activeElement).toBe(name));
  await userEvent.keyboard("s");
  // "Kiln" plus the one "s" typed after the cover went. The "x" pressed during the restart would
  // show here, had it got through.
  expect(name).toHaveProperty("value", "Kilns");
  // The button and the gate both read the update, yet they share one stream.
  expect(engine.streams).toBe(1);
});

test("whoever updates from the menu hears of a failure without the sidebar", async () => {
  become({ phase: READY });
  render(
    <QueryClientProvider client={new QueryClient()}>
      <AppMenuCommands />
      <Toaster />
    </QueryClientProvider>,
  );
  expect(runMenuCommand("app.update")).toBe(true);
  await screen.findByText("Installing Zumo 1.1.0…");
  become({ phase: INSTALLING, note: "Ejecting the drive…" });
  become({ phase: READY, error: "Zumo couldn’t verify the update, so this version keeps running." });
  // The message may stand in more than one element, which a search for a single match would
  // reject.
  await screen.findAllByText(/^Zumo couldn’t verify/);
});
