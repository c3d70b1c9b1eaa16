import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { loseAnswers } from "~/pages/repositories/testing/lose-answers.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { useFileCommands } from "./use-file-commands.ts";

const running = testCloud();

test("what couldn’t be done to files is told in their place, and to whoever has left that", async () => {
  const source = await openFiles(running.origin);
  for (const path of ["/Plan.md", "/Old/Plan.md", "/New/Cups.md"]) await writeTextFile(source, path, "One");
  const cache = new QueryClient();
  render(<Toaster />);
  const open = (isInSight = true) => {
    const element = Object.assign(document.createElement("div"), { checkVisibility: () => isInSight });
    return renderHook(
      () =>
        useFileCommands({
          source,
          owner: "Zumo",
          canEdit: true,
          view: { current: element },
          onChanged: () => undefined,
        }),
      {
        wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
      },
    );
  };

  const stays = open();
  act(() => stays.result.current.moveInto(["/Plan.md"], "/Old"));
  await waitFor(() => expect(stays.result.current.error).toBeTruthy());
  expect(screen.queryByText("Nothing was moved")).toBeNull();

  const leaves = open();
  act(() => leaves.result.current.moveInto(["/Plan.md"], "/Old"));
  leaves.unmount();
  await screen.findAllByText("Nothing was moved");

  const hides = open(false);
  act(() => hides.result.current.ask({ type: "create", folder: "/" }));
  act(() => hides.result.current.submitName("Old"));
  await screen.findAllByText("The folder wasn’t created");

  const waits = open(false);
  loseAnswers("applyEdits", Infinity);
  act(() => waits.result.current.moveInto(["/Plan.md"], "/New"));
  await screen.findAllByText("It isn’t known yet whether everything was moved", {}, { timeout: 10_000 });
});
