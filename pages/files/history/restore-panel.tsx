/*
 * Shows what restoring the chosen items would do, with the buttons to go ahead or cancel. `lines`
 * steers the display: without them it says that the check is running or shows the error with a
 * retry, and with them it lists the expected result. An error beside known lines has no retry, as
 * Restore can simply be pressed again.
 */
import type { Recovery } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { cameBack, type DeletedGroup, type OutcomeLine } from "./deleted-groups.ts";
import { DeletedOutcomeList } from "./deleted-outcome-list.tsx";

interface RestorePanelProps {
  readonly items: readonly DeletedGroup[];
  /** What will become of them, once that is known. */
  readonly lines: readonly OutcomeLine[] | undefined;
  /**
   * The raw answers behind `lines`, which decide whether Restore is enabled. One that passes
   * `cameBack` is enough: with 5 recoveries of which 4 fail it, the button still works. Undefined
   * or an empty list keeps it disabled.
   */
  readonly recoveries: readonly Recovery[] | undefined;
  /**
   * Tested for truthiness, so null and undefined both mean that nothing failed.
   */
  readonly error: unknown;
  readonly restoring: boolean;
  readonly onRetry: () => void;
  readonly onRestore: () => void;
  readonly onCancel: () => void;
}

/** Says what restoring will do before it is done. */
export function RestorePanel(props: RestorePanelProps) {
  const { items, lines, recoveries, error, restoring, onRetry, onRestore, onCancel } = props;
  // Serves the label for a single item. It is undefined for an empty list, which then gets the
  // label for all.
  const [first] = items;
  return (
    <section aria-label="Restore" className="grid gap-3 rounded-xl bg-group p-4">
      {lines ? (
        <>
          <DeletedOutcomeList lines={lines} />
          <p className="text-meta">Nothing added or changed since is replaced.</p>
        </>
      ) : (
        !error && <p className="text-sm text-fg-secondary">Checking what comes back…</p>
      )}
      {error ? (
        <ErrorNotice variant="banner" {...(!lines && { retry: onRetry })}>
          {errorText(error)}
        </ErrorNotice>
      ) : null}
      <div className="flex gap-2">
        <Button
          size="sm"
          focusableWhenDisabled
          // The person has just asked for it.
          // oxlint-disable-next-line jsx-a11y/no-autofocus
          autoFocus
          aria-label={items.length === 1 && first ? `Restore ${shownNameOf(first.root.path)}` : "Restore all"}
          pending={restoring || (!lines && !error)}
          disabled={!recoveries?.some(cameBack)}
          onClick={onRestore}
        >
          Restore
        </Button>
        <Button variant="secondary" size="sm" disabled={restoring} onClick={onCancel}>
          Cancel
        </Button>
      </div>
      {restoring && <p className="text-meta">Restoring…</p>}
    </section>
  );
}
