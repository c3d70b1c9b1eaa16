import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { Spinner } from "~/pages/ui/button.tsx";
import { ErrorIcon, iconSize, WaitingIcon } from "~/pages/ui/icons.tsx";

interface FileMarksProps {
  readonly file: FileEntry;
  /** How far the service is with what the file shows. */
  readonly indexing: string | undefined;
}

/** What stands beside a file's name: an upload that isn't finished, versions that wait for a choice, and so on. */
export function FileMarks({ file, indexing }: FileMarksProps) {
  return (
    <>
      {file.pending && (
        <span role="img" title="Sync pending" aria-label={`${entryDisplayName(file)}: sync pending`}>
          <WaitingIcon size={iconSize.sm} className="text-fg-tertiary" />
        </span>
      )}
      {rawEntryOf(file)?.conflicted && (
        <Badge tone="danger" title="Conflicting versions: open it and choose in Info">
          Conflict
        </Badge>
      )}
      <IndexStatusMark status={indexing} />
    </>
  );
}

/** Says while a picture or video can't be found by what it shows. */
function IndexStatusMark({ status }: { readonly status: string | undefined }) {
  if (!status || status === "ready" || status === "excluded") return null;
  const hasFailed = status === "failed";
  const text = hasFailed
    ? "Indexing failed · See details"
    : status === "stale"
      ? "Waiting to reindex"
      : "Indexing media";
  return (
    <span role="img" title={text} aria-label={text} className="shrink-0 text-fg-tertiary">
      {hasFailed ? <ErrorIcon size={iconSize.sm} /> : <Spinner size="sm" />}
    </span>
  );
}
