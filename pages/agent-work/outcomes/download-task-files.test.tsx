/*
 * Plays through a download that fails once its button is gone. The mocked save first hangs on a
 * promise that the test rejects by hand, then succeeds. The toaster stays mounted throughout, so
 * the failure and the retry can be seen there.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { PresentedFileSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { Toaster } from "~/pages/ui/toast.tsx";
import { DownloadTaskFiles } from "./download-task-files.tsx";

/**
 * Hoisted because `vi.mock` is moved above the imports, where an ordinary constant wouldn't exist
 * yet.
 */
const save = vi.hoisted(() => vi.fn<() => Promise<boolean>>());
vi.mock("~/pages/repositories/downloads.ts", () => ({ downloadRevisions: save }));

test("a download that fails after the person has left its chat still says so, and can be tried again", async () => {
  // Replaced by the promise's `reject` on the next line, as the executor runs at once.
  let fail: (error: Error) => void = () => {};
  save.mockReturnValueOnce(new Promise((_, reject) => (fail = reject))).mockResolvedValueOnce(true);
  const queries = new QueryClient();
  const page = (isOpen: boolean) => (
    <QueryClientProvider client={queries}>
      <Toaster />
      <RepositoryScope repository={{ state: "known", id: "r" }}>
        {isOpen && (
          <DownloadTaskFiles
            workspaceId="w"
            title="Film"
            files={[create(PresentedFileSchema, { path: "film.mov" })]}
          />
        )}
      </RepositoryScope>
    </QueryClientProvider>
  );
  const { rerender } = render(page(true));
  await userEvent.click(screen.getByRole("button", { name: "Download" }));
  // The component imports the module on click, so the call comes a little later.
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  // Unmounts the button while the download is still pending.
  rerender(page(false));
  await act(async () => fail(new Error("The disk is full.")));
  await userEvent.click(await screen.findByText("Try again"));
  await screen.findAllByText("Downloaded");
});
