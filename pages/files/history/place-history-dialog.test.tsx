/*
 * Runs the history dialog against a test cloud and walks through its two ways of restoring:
 * bringing back what was deleted since a revision, and returning one selected file to its older
 * text. Results are checked both on screen and by reading the files again. The steps share one
 * growing history, so their order matters.
 */
import "~/pages/api/testing/engine.ts";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { versionClient } from "~/pages/api/clients/version.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { fetchFileEntry } from "~/pages/repositories/nodes.ts";
import { directoryEntryQuery } from "~/pages/repositories/queries.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { readTextFile } from "~/pages/repositories/text-file.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { PlaceHistoryDialog } from "./place-history-dialog.tsx";

const running = testCloud();

test("what is gone since a revision comes back, and a file alone goes back to what it was", async () => {
  const source = await openFiles(running.origin);
  // These three changes make the history: Monday's text, the deletion, then Tuesday's text. The
  // list shows the newest first.
  await writeTextFile(source, "/Plan.md", "Monday");
  await deleteEntry(source, "/Moodboard");
  await writeTextFile(source, "/Plan.md", "Tuesday");
  // Watches the real call without replacing it, so its absence can be checked below.
  const preview = vi.spyOn(versionClient, "previewRecover");
  const cache = new QueryClient();
  const { queryKey } = directoryEntryQuery(source, "/");
  // Puts the root listing into the cache beforehand, as there would be no query state to be marked
  // as outdated otherwise.
  await cache.prefetchQuery(directoryEntryQuery(source, "/"));
  render(
    <QueryClientProvider client={cache}>
      <PlaceHistoryDialog
        place={{ id: "mine", name: "Zumo", repositoryId: source.repository.repoId }}
        source={source}
        selected={await fetchFileEntry(source, "/Plan.md")}
        open
        onClose={() => undefined}
      />
    </QueryClientProvider>,
  );
  // The first item, the current revision, is skipped because it offers no restore.
  const [, afterDelete, beforeDelete] = await screen.findAllByRole("listitem");
  await userEvent.click(await within(afterDelete!).findByRole("button", { name: /^Restore from “Delete/ }));
  await screen.findByText(/^Nothing was deleted/, { selector: "p" });
  // Since the revision of the deletion only Plan.md was rewritten, so the dialog should say so
  // without asking the server for a preview.
  expect(preview).not.toHaveBeenCalled();

  await userEvent.click(within(beforeDelete!).getByRole("button", { name: /^Restore from “Upload Plan/ }));
  await userEvent.click(await screen.findByRole("button", { name: "Bring back 1 item" }));
  await screen.findByText(/Back where it was/, { selector: "li" });
  // Reading a file inside the folder shows that its contents returned and not just the folder.
  expect((await fetchFileEntry(source, "/Moodboard/Dusk.webp")).pending).toBe(false);
  // What shows the place elsewhere has heard of it.
  expect(cache.getQueryState(queryKey)?.isInvalidated).toBe(true);

  // Tuesday's upload matches this name too and may have a button by now. The list runs from new to
  // old, so the last match is Monday's.
  const [monday] = (await screen.findAllByRole("button", { name: /^Restore from “Upload Plan/ })).slice(-1);
  await userEvent.click(monday!);
  await userEvent.click(await screen.findByRole("button", { name: "Restore only Plan.md" }));
  await screen.findByText(/Back to its version from/, { selector: "li" });
  expect(await readTextFile(source, "/Plan.md")).toMatchObject({ text: "Monday" });
});
