import { Badge } from "~/pages/ui/badge.tsx";
import { iconSize, WaitingIcon } from "~/pages/ui/icons.tsx";
import { type FileEntry, rawEntryOf } from "../client/file-entry.ts";

/** Stands beside the name of a file whose upload isn't finished. */
export function SyncPendingMark({ name }: { readonly name: string }) {
  return (
    <span role="img" title="Sync pending" aria-label={`${name}: sync pending`}>
      <WaitingIcon size={iconSize.sm} className="text-fg-tertiary" />
    </span>
  );
}

/** Stands beside the name of a file whose versions wait for a choice. */
export function ConflictBadge({ file }: { readonly file: FileEntry }) {
  return (
    rawEntryOf(file)?.conflicted && (
      <Badge tone="danger" title="Conflicting versions: open it and choose in Info">
        Conflict
      </Badge>
    )
  );
}
