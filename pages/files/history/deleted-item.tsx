/*
 * Shows one deleted group as a row with a picture, a name, a short description and, where allowed,
 * a restore button. The root entry is turned into a file entry for the picture and the name, while
 * the number of entries describes a folder's contents. Restoring itself is left to the caller.
 */
import { NodeKind } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { placeholderFileEntry, toFileEntry } from "~/pages/repositories/file-entry.ts";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { Button } from "~/pages/ui/button.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";
import { countNoun, type DeletedGroup, deletedPlace } from "./deleted-groups.ts";

interface DeletedItemProps {
  readonly workspaceId: string;
  readonly place: FinderPlace;
  readonly item: DeletedGroup;
  readonly disabled: boolean;
  /**
   * Leaving it undefined removes the button altogether, whereas "disabled" keeps it in view but
   * unusable.
   */
  readonly onRestore: (() => void) | undefined;
}

export function DeletedItem({ workspaceId, place, item, disabled, onRestore }: DeletedItemProps) {
  const { root, entries } = item;
  // Paths in deletion records have no leading slash, so one is added for the file entry helpers.
  // Texts below use the bare path.
  const path = `/${root.path}`;
  const file = root.entry
    ? toFileEntry(workspaceId, path, root.entry)
    : placeholderFileEntry(workspaceId, path);
  // The root is one of the entries: a folder with three records has 2 items inside.
  const inside = entries.length - 1;
  // A root without entry data is not known to be a folder, so it takes the file branch with its
  // placeholder.
  const what =
    root.entry?.kind !== NodeKind.DIRECTORY
      ? `${fileKindLabel(file)} · ${formatSizeDecimal(file.content?.sizeBytes)}`
      : inside > 0
        ? `Folder · ${countNoun(inside, "item", "items")} inside`
        : "Empty folder";
  return (
    <div className="flex items-center gap-3">
      <FilePreview file={file} repositoryId={place.repositoryId} fit="cover" className="size-10" />
      <div className="min-w-0 flex-1">
        <p className="text-row-title">
          <MiddleTruncatedName name={file.name} />
        </p>
        <p className="truncate text-meta">
          {what} · in {deletedPlace(root.path, place.name)}
        </p>
      </div>
      {onRestore && (
        <Button
          variant="secondary"
          size="xs"
          aria-label={`Restore ${root.path}`}
          disabled={disabled}
          onClick={onRestore}
        >
          Restore
        </Button>
      )}
    </div>
  );
}
