/*
 * Offers a button that saves all of a task's files under one title. The work runs in a mutation
 * whose variable is the toast of an earlier failure: undefined on a click on the button, an id on
 * a retry. Failure shows a toast whose action starts the mutation again with that id, so one toast
 * follows the whole story.
 */
import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import type { PresentedFile } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { toast } from "~/pages/ui/toast.tsx";

interface DownloadTaskFilesProps {
  readonly workspaceId: string;
  /** Names the archive. */
  readonly title: string;
  readonly files: readonly PresentedFile[];
}

/** Saves what a task made to the computer. */
export function DownloadTaskFiles({ workspaceId, title, files }: DownloadTaskFilesProps) {
  const ownRepositoryId = useRepositoryId(workspaceId);
  // Set when the download reports its start. The button is disabled from the click on, but looks
  // pending only from here.
  const [hasStarted, setStarted] = useState(false);
  /** Takes the toast of the failure after which the person tries again. */
  const download = useMutation<boolean, Error, string | undefined>({
    mutationFn: async () => {
      // Loaded on the first download, so the page doesn't need this code before.
      const { downloadRevisions } = await import("~/pages/repositories/downloads.ts");
      return downloadRevisions(
        files.map(({ repositoryId, revisionId, path }) => ({
          repository: { workspaceId, repoId: repositoryId || ownRepositoryId },
          revisionId,
          path: normalizeWorkspacePath(path),
        })),
        title,
        () => setStarted(true),
      );
    },
    // Told here and not to `mutate`, which tells nobody once the person has left the chat.
    onSuccess: (isSaved, notice) => {
      // A first try that succeeds gets no toast; only a retry turns its failure toast into
      // "Downloaded".
      if (notice !== undefined && isSaved) toast.done(notice, "Downloaded");
    },
    onError: (error, notice) => {
      // With an id the existing toast is reused; without one a new toast is made, and its id goes
      // into the retry.
      const id = toast.error(errorText(error), {
        id: notice,
        action: { label: "Try again", onClick: () => download.mutate(id) },
      });
    },
    onSettled: () => setStarted(false),
  });
  // Comes after the hooks, which must run on every render.
  if (!files.length || !ownRepositoryId) return null;
  return (
    <Button
      variant="secondary"
      size="xs"
      round
      pending={hasStarted}
      disabled={download.isPending}
      onClick={() => download.mutate(undefined)}
    >
      {files.length > 1 ? "Download all" : "Download"}
    </Button>
  );
}
