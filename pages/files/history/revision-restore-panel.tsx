/*
 * Offers two ways back from a chosen revision: bringing back what was deleted after it, and
 * restoring one file alone. The first appears with `canBringBack`, the second when there is a
 * `file`. The preview gives the count, the error and its retry, while `lines` holds the worded
 * result. The panel keeps no state of its own; it passes presses to the callbacks and lets
 * `running` lock the buttons.
 */
import type { HistoryRevision } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { countNoun, type OutcomeLine } from "./deleted-groups.ts";
import { DeletedOutcomeList } from "./deleted-outcome-list.tsx";
import { revisionTime } from "./revision-texts.ts";
import type { useRecoveryPreview } from "./use-recovery-preview.ts";

interface RevisionRestorePanelProps {
  readonly revision: HistoryRevision;
  readonly title: string;
  /**
   * Changes the wording alone: the texts then speak of the last 7 days instead of the time of the
   * revision.
   */
  readonly isOld: boolean;
  /**
   * Without it the preview is neither shown nor waited for, and the button for the single file
   * takes the focus instead.
   */
  readonly canBringBack: boolean;
  readonly preview: ReturnType<typeof useRecoveryPreview>;
  /**
   * Undefined means that the answer is not known yet, an empty list that there was nothing to
   * bring back. The two lead to different texts.
   */
  readonly lines: readonly OutcomeLine[] | undefined;
  /** The file that can be put back alone. */
  readonly file: FileEntry | undefined;
  /**
   * The action under way. Its own button turns pending, the other one is disabled, and so is the
   * button that keeps the current files.
   */
  readonly running: "back" | "file" | undefined;
  /**
   * The failure of an action that was started. A failed preview comes through `preview.error` and
   * is shown higher up, with a retry.
   */
  readonly error: unknown;
  readonly onBringBack: () => void;
  readonly onRestoreFile: () => void;
  readonly onCancel: () => void;
}

/** What can be brought back from a revision, told before it is done. */
export function RevisionRestorePanel(props: RevisionRestorePanelProps) {
  const { revision, title, isOld, canBringBack, preview, lines, file, running, error } = props;
  const time = revisionTime(revision);
  // Zero also stands for a count not known yet, so the button checks `preview.data` before it
  // takes 0 as final. Without data it has the general label, with a known 0 it is disabled as
  // well, and with 3 it offers to bring back 3 items.
  const count = preview.data?.count ?? 0;
  // A repeated check counts like the first one, so after a retry the old error makes way and the
  // button is pending again.
  const isChecking = canBringBack && preview.isFetching;
  return (
    <section aria-label={`Restore from “${title}”`} className="grid gap-3 border-t border-line-subtle pt-3">
      {canBringBack && (
        <>
          <p className="text-fg-secondary">
            {isOld
              ? "What was deleted in the last 7 days comes back; older deletes are no longer kept."
              : `What was deleted after “${title}” (${time}) comes back.`}{" "}
            Nothing added or changed since is replaced.
          </p>
          {preview.error && !isChecking ? (
            <ErrorNotice variant="banner" retry={preview.refetch}>
              {errorText(preview.error)}
            </ErrorNotice>
          ) : lines ? (
            lines.length > 0 ? (
              <DeletedOutcomeList lines={lines} />
            ) : (
              <p>{nothingDeletedText(isOld)}</p>
            )
          ) : (
            <p>Checking what was deleted {isOld ? "in the last 7 days" : `since ${time}`}…</p>
          )}
        </>
      )}
      <div className="flex flex-wrap gap-2">
        {canBringBack && (
          <Button
            size="sm"
            focusableWhenDisabled
            // The person has just asked for it.
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus
            pending={isChecking || running === "back"}
            disabled={(preview.data !== undefined && count === 0) || preview.isError || running === "file"}
            onClick={props.onBringBack}
          >
            {count > 0 ? `Bring back ${countNoun(count, "item", "items")}` : "Bring back what was deleted"}
          </Button>
        )}
        {file && (
          <Button
            variant="secondary"
            size="sm"
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus={!canBringBack}
            pending={running === "file"}
            disabled={running === "back"}
            onClick={props.onRestoreFile}
          >
            Restore only {file.name}
          </Button>
        )}
        <Button variant="secondary" size="sm" disabled={running !== undefined} onClick={props.onCancel}>
          Keep current files
        </Button>
      </div>
      {running && <p className="text-meta">{running === "back" ? "Bringing back…" : "Restoring…"}</p>}
      {error ? <ErrorNotice variant="banner">{errorText(error)}</ErrorNotice> : null}
    </section>
  );
}

/**
 * For an old revision the text names the 7 days, because earlier deletes are no longer kept and
 * nothing can be said about them.
 */
export function nothingDeletedText(isOld: boolean): string {
  return isOld ? "Nothing was deleted in the last 7 days." : "Nothing was deleted since then.";
}
