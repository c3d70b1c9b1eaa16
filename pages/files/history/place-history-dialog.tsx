/*
 * Shows the revisions of a place in a dialog and restores from a chosen one. Choosing a revision
 * opens a panel in its card and, if the person may bring things back, starts a preview of what was
 * deleted since. From there either the deleted items return or the one selected file goes back to
 * its older version. The choice, the running work and its outcome live in the restore hook, and
 * the history is fetched again once that work settles. A hidden status text tells the same
 * progress to screen readers.
 */
import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import type { HistoryRevision } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { versionClient } from "~/pages/api/clients/version.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { type FinderPlace, libraryId } from "~/pages/repositories/places.ts";
import { canWriteQuery } from "~/pages/repositories/repository-role.ts";
import { branchSelector } from "~/pages/repositories/selectors.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { MoreButton } from "~/pages/ui/more-button.tsx";
import { deletedOutcomeLines } from "./deleted-groups.ts";
import { deletedOutcomeText } from "./deleted-outcome-list.tsx";
import { RestoreOutcome } from "./restore-outcome.tsx";
import { nothingDeletedText, RevisionRestorePanel } from "./revision-restore-panel.tsx";
import { revisionMeta, revisionTime } from "./revision-texts.ts";
import { useCanRestore } from "./use-can-restore.ts";
import { usePlaceRestore } from "./use-place-restore.ts";
import { useRecoveryPreview } from "./use-recovery-preview.ts";
import { VersionCard } from "./version-card.tsx";

interface PlaceHistoryDialogProps {
  readonly place: FinderPlace;
  readonly source: RepositorySource;
  /** The one file or folder that is selected. */
  readonly selected: FileEntry | undefined;
  readonly open: boolean;
  readonly onClose: () => void;
}

/**
 * Revisions per request. Older ones are added by the button at the end of the list.
 */
const listedAtOnce = 30;

/** Every revision of a place, to bring back from it what is gone since. */
export function PlaceHistoryDialog(props: PlaceHistoryDialogProps) {
  const { place, source, selected, open, onClose } = props;
  const { name, repositoryId } = place;
  const { repository, branchId } = source;
  const isShared = place.id === libraryId;
  const canBringBack = useCanRestore(repository.workspaceId, repositoryId, isShared);
  // Counts as not allowed until the answer arrives, so restoring a file isn't offered too early.
  const { data: canWrite = false } = useQuery(canWriteQuery(repository));
  const history = useInfiniteQuery({
    queryKey: queryKeys.projectHistory(repository.repoId, branchId),
    queryFn: ({ pageParam: pageToken, signal }) =>
      versionClient.listHistory(
        { repository, selector: branchSelector(source), pageSize: listedAtOnce, pageToken },
        { signal },
      ),
    initialPageParam: "",
    // An empty token ends the paging, and nothing is requested while the dialog is closed.
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: open,
  });
  const restore = usePlaceRestore({ source, name, onSettled: () => void history.refetch() });
  const { chosen, choose, outcome, running } = restore;
  // Without the right to bring things back no revision is passed, even when one is chosen for
  // restoring a single file.
  const preview = useRecoveryPreview(source, canBringBack ? chosen?.revision : undefined);
  // Needs both write access and content, so a selected folder gives undefined and the panel gets
  // no file to restore.
  const file = canWrite && selected?.content ? selected : undefined;
  // Undefined until a preview has arrived, which is different from an empty list meaning that
  // nothing was deleted. The false picks the wording for what is still to come, such as "Comes
  // back where it was."
  const lines = preview.data && deletedOutcomeLines(preview.data.items, preview.data.recoveries, name, false);
  // The order decides what is said when several states hold: running work comes before a finished
  // outcome, and an outcome before a check in progress. With nothing to tell, the text is empty.
  const status = (): string => {
    if (running) return running === "back" ? "Bringing back…" : "Restoring…";
    if (outcome) return deletedOutcomeText(outcome);
    if (preview.isFetching) return "Checking what was deleted…";
    return lines?.length === 0 ? nothingDeletedText(chosen?.isOld ?? false) : deletedOutcomeText(lines ?? []);
  };
  const revisions = history.data?.pages.flatMap((page) => page.revisions);
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => {
        // Closing is refused while a restore runs, so its progress and outcome stay in view.
        // Otherwise the choice is cleared before the caller is told, so that the dialog doesn't
        // reopen on an old panel.
        if (next || running) return;
        choose(undefined);
        onClose();
      }}
      size="details"
      title={`${name} history`}
      description={isShared ? "Every change bots made to Shared." : `Every saved change to ${name}.`}
    >
      <div className="grid gap-3 overflow-y-auto px-6 pb-6 text-sm">
        <output className="sr-only">{status()}</output>
        {outcome && <RestoreOutcome lines={outcome} />}
        {revisions && (
          <ul className="grid gap-2">
            {revisions.map((revision, index) => {
              const { revisionId } = revision;
              const title = titleOf(revision, name);
              // The chosen card shows the panel in place of its button, so the two never appear
              // together.
              const isChosen = chosen?.revision.revisionId === revisionId;
              return (
                <VersionCard
                  key={revisionId}
                  name={title}
                  current={index === 0}
                  meta={revisionMeta(revision)}
                  actions={
                    index > 0 &&
                    !isChosen &&
                    (canBringBack || file) && (
                      <Button
                        variant="secondary"
                        size="xs"
                        aria-label={`Restore from “${title}”, ${revisionTime(revision)}`}
                        disabled={running !== undefined}
                        onClick={() => choose(revision)}
                      >
                        Restore
                      </Button>
                    )
                  }
                >
                  {isChosen && (
                    <RevisionRestorePanel
                      revision={revision}
                      title={title}
                      isOld={chosen.isOld}
                      canBringBack={canBringBack}
                      preview={preview}
                      lines={lines}
                      file={file}
                      running={running}
                      error={restore.error}
                      onBringBack={() => preview.data && restore.bringBack(preview.data)}
                      onRestoreFile={() => file && restore.restoreFile({ file, revision })}
                      onCancel={() => choose(undefined)}
                    />
                  )}
                </VersionCard>
              );
            })}
          </ul>
        )}
        {history.isPending && <p className="text-fg-secondary">Loading revisions…</p>}
        {history.error && (
          <ErrorNotice variant="banner" retry={history.refetch} retrying={history.isFetching}>
            {errorText(history.error)}
          </ErrorNotice>
        )}
        {history.hasNextPage && (
          <MoreButton
            variant="secondary"
            size="sm"
            className="justify-self-start"
            pending={history.isFetchingNextPage}
            onClick={() => void history.fetchNextPage()}
          >
            Earlier revisions
          </MoreButton>
        )}
      </div>
    </Dialog>
  );
}

function titleOf({ message, parentRevisionId }: HistoryRevision, placeName: string): string {
  // A revision with neither message nor parent is the first one, so for a place called Zumo it
  // reads "Zumo created". With a parent it is "Saved work".
  return message || (parentRevisionId ? "Saved work" : `${placeName} created`);
}
