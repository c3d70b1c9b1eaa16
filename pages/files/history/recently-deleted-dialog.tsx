/*
 * Lists what was deleted from one place, grouped by the revision that deleted it, and lets a
 * person restore a whole group or a single item. Choosing something sets a target and starts a
 * preview, which shows in a panel beneath the chosen row; the restore itself runs from the button
 * in that panel. When it settles, the list is fetched again, and until the new list is in, items
 * that are already dealt with are hidden through the `done` keys. The same restoring state drives
 * the panels, the disabled buttons and the status for screen readers.
 */
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FinderPlace, libraryId } from "~/pages/repositories/places.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { formatMoment } from "~/pages/ui/format.ts";
import { countNoun, keyOfDeleted } from "./deleted-groups.ts";
import { DeletedItem } from "./deleted-item.tsx";
import { deletedOutcomeText } from "./deleted-outcome-list.tsx";
import { RestoreOutcome } from "./restore-outcome.tsx";
import { RestorePanel } from "./restore-panel.tsx";
import { useCanRestore } from "./use-can-restore.ts";
import { useDeletionRestore } from "./use-deletion-restore.ts";
import { useRecentlyDeleted } from "./use-recently-deleted.ts";

interface RecentlyDeletedDialogProps {
  readonly place: FinderPlace;
  readonly source: RepositorySource;
  readonly open: boolean;
  /**
   * Called after the restoring state has been reset, and not while a restore is running.
   */
  readonly onClose: () => void;
}

/** What was deleted from a place, to be brought back. */
export function RecentlyDeletedDialog(props: RecentlyDeletedDialogProps) {
  const { place, source, open, onClose } = props;
  const { workspaceId } = source.repository;
  const isShared = place.id === libraryId;
  // In the shared library the admin role decides, in other places the right to write to the
  // place's own repository.
  const canRestore = useCanRestore(workspaceId, place.repositoryId, isShared);
  // `open` enables the query, so nothing is asked for while the dialog is closed. `deletions`
  // stays undefined until the last page has arrived.
  const { deletions, error, refetch, isFetching } = useRecentlyDeleted(source, open);
  // The list is fetched again after a failed restore as well as after a successful one.
  const restoring = useDeletionRestore({ source, name: place.name, onSettled: () => void refetch() });
  const { target, choose, expected, preview, restore, outcome, done } = restoring;
  const close = (): void => {
    // Closing is ignored during a restore, so that its outcome or error still has a place to
    // appear. Otherwise the reset comes first and also empties `done`, so the next opening relies
    // on the list alone.
    if (restore.isPending) return;
    restoring.reset();
    onClose();
  };

  // Settled items are dropped first, then the deletions that have none left. With deletions of 3
  // items and 1 item, restoring the single one removes its whole section and leaves the other
  // untouched. Undefined is kept for a list that is still loading, which the text at the bottom
  // tells apart from an empty one.
  const shown = deletions
    ?.map((deletion) => ({
      ...deletion,
      items: deletion.items.filter(({ root }) => !done.has(keyOfDeleted(root))),
    }))
    .filter(({ items }) => items.length > 0);
  // The order of the cases matters: a running restore hides an earlier outcome, and an outcome
  // hides the preview. Choosing again clears the outcome, so the new check is announced.
  const status = restore.isPending
    ? "Restoring…"
    : outcome
      ? deletedOutcomeText(outcome)
      : preview.isPending
        ? "Checking what comes back…"
        : deletedOutcomeText(expected ?? []);
  // The key is either a revision id, for a whole deletion, or the key of one item. As there is a
  // single target, choosing another row moves the panel there. Retrying repeats the preview and
  // not the restore.
  const panelFor = (key: string) =>
    target?.key === key && (
      <RestorePanel
        items={target.items}
        lines={expected}
        recoveries={preview.data}
        error={restore.error ?? preview.error}
        restoring={restore.isPending}
        onRetry={() => preview.mutate(target)}
        onRestore={() => restore.mutate(target)}
        onCancel={restoring.cancel}
      />
    );
  return (
    <Dialog
      open={open}
      onOpenChange={(next) => !next && close()}
      size="details"
      title="Recently deleted"
      description={`What was deleted from ${place.name} in the last 7 days, on a computer, by a bot or here. Restoring brings it back into its folder and replaces nothing.`}
    >
      <div className="flex min-h-0 flex-1 flex-col gap-5 overflow-y-auto px-6 pb-6">
        <output className="sr-only">{status}</output>
        {!canRestore && (
          <p className="text-sm text-fg-secondary">
            Only {isShared ? "admins" : `people who can edit ${place.name}`} can restore here.
          </p>
        )}
        {outcome && <RestoreOutcome lines={outcome} />}
        {shown?.map(({ revisionId, at, items }) => {
          const time = formatMoment(at);
          return (
            <section key={revisionId} className="grid grid-cols-[minmax(0,1fr)] gap-2">
              <div className="flex min-h-7 items-center gap-2">
                <h3 className="min-w-0 flex-1 text-group-label">
                  Deleted {time} · {countNoun(items.length, "item", "items")}
                </h3>
                {canRestore && items.length > 1 && target?.key !== revisionId && (
                  <Button
                    variant="secondary"
                    size="xs"
                    aria-label={`Restore all deleted ${time}`}
                    disabled={restore.isPending}
                    onClick={() => choose({ key: revisionId, items })}
                  >
                    Restore all
                  </Button>
                )}
              </div>
              {panelFor(revisionId)}
              {items.map((item) => {
                // Besides being the React key, this is compared with `target` and with `done`. The
                // keys in `done` are built by `deletedRecordKey` from the restored records, so
                // both functions have to give the same key for the same record, or restored items
                // would stay listed until the refetch.
                const key = keyOfDeleted(item.root);
                return (
                  <div key={key} className="grid grid-cols-[minmax(0,1fr)] gap-2">
                    <DeletedItem
                      workspaceId={workspaceId}
                      place={place}
                      item={item}
                      disabled={restore.isPending}
                      onRestore={
                        canRestore && target?.key !== key ? () => choose({ key, items: [item] }) : undefined
                      }
                    />
                    {panelFor(key)}
                  </div>
                );
              })}
            </section>
          );
        })}
        {error ? (
          <ErrorNotice variant="banner" retry={() => void refetch()} retrying={isFetching}>
            {errorText(error)}
          </ErrorNotice>
        ) : (
          !shown?.length && (
            <p className="my-auto text-center text-sm text-fg-secondary">
              {shown ? "Nothing was deleted in the last 7 days." : "Loading what was deleted…"}
            </p>
          )
        )}
      </div>
    </Dialog>
  );
}
