import { memo } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { formatShortDate } from "~/pages/ui/format.ts";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { type FileEntry, isPlainFolder } from "../client/file-entry.ts";
import { entryDisplayName } from "../client/kinds/display-name.ts";
import { fileKindLabel } from "../client/kinds/kind-label.ts";
import { formatSizeDecimal } from "../client/kinds/size.ts";
import { FileMark } from "../pictures/file-preview.tsx";
import { type ItemHandlers, itemButtonProps, type ShownItem } from "./file-items.ts";
import { ConflictBadge, SyncPendingMark } from "./file-marks.tsx";
import { PlaceIcon, placeLabel } from "./item-cards.tsx";
import { type FinderPlace, libraryId, mineId } from "../client/places.ts";

/** From which width of the list a column has room. */
export const columnClasses = {
  modified: "hidden w-34 @min-[30rem]:table-cell",
  kind: "hidden w-36 @min-[39rem]:table-cell",
  size: "w-20 text-end",
} as const;

const rowClass = cn(
  "h-9 rounded-lg whitespace-nowrap text-fg-secondary hover:bg-state-hover aria-selected:bg-state-selected",
  "data-over:bg-accent-tint [&>td]:px-3 [&>td]:first:rounded-s-lg [&>td]:last:rounded-e-lg",
);
const nameClass = "flex min-w-0 flex-1 items-center gap-2 text-start text-fg";

interface RowProps {
  readonly index: number;
  readonly selected: boolean;
  readonly handlers: ItemHandlers;
}

type PlaceRowProps = RowProps & { readonly place: FinderPlace };

export const PlaceRow = memo(function PlaceRow({ place, index, selected, handlers }: PlaceRowProps) {
  const item = { id: place.id, place };
  return (
    <tr {...rowProps(item, index, selected, handlers)} data-place={place.id} className={rowClass}>
      <td>
        <button
          {...itemButtonProps(item, handlers)}
          aria-label={placeLabel(place)}
          aria-pressed={selected}
          className={nameClass}
        >
          <PlaceIcon id={place.id} className="size-4 text-fg-secondary" />
          <MiddleTruncatedName name={place.name} />
        </button>
      </td>
      <td className={columnClasses.modified}>—</td>
      <td className={columnClasses.kind}>{placeKind(place.id)}</td>
      <td className={columnClasses.size}>—</td>
    </tr>
  );
});

function placeKind(id: string): string {
  if (id === libraryId) return "Shared, read only";
  return id === mineId ? "Your files" : "Space";
}

type FileRowProps = RowProps & {
  readonly file: FileEntry;
  readonly repositoryId: string;
  readonly moving: boolean;
  readonly over: boolean;
};

export const FileRow = memo(function FileRow(props: FileRowProps) {
  const { file, index, repositoryId, selected, moving, over, handlers } = props;
  const item = { id: file.id, file };
  const name = entryDisplayName(file);
  return (
    <tr
      {...rowProps(item, index, selected, handlers)}
      data-folder-path={isPlainFolder(file) ? file.path : undefined}
      data-over={over || undefined}
      draggable
      onDragStart={(event) => handlers.drag(event, file)}
      className={cn(rowClass, moving && "opacity-50")}
    >
      <td>
        <span className="flex min-w-0 items-center gap-2">
          <button
            {...itemButtonProps(item, handlers)}
            aria-label={`Select ${name}`}
            aria-pressed={selected}
            title={name}
            className={nameClass}
          >
            <FileMark file={file} repositoryId={repositoryId} />
            <MiddleTruncatedName name={name} />
          </button>
          {file.pending && <SyncPendingMark name={name} />}
          <ConflictBadge file={file} />
        </span>
      </td>
      <td className={columnClasses.modified}>{formatShortDate(file.updatedAt)}</td>
      <td className={cn(columnClasses.kind, "truncate")}>{fileKindLabel(file)}</td>
      <td className={columnClasses.size}>{formatSizeDecimal(file.content?.sizeBytes)}</td>
    </tr>
  );
});

/** The header is the first row to who can't see the table. */
function rowProps(item: ShownItem, index: number, selected: boolean, handlers: ItemHandlers) {
  const { onClick, onDoubleClick } = itemButtonProps(item, handlers);
  return {
    "data-file-id": item.id,
    "data-index": index,
    "aria-rowindex": index + 2,
    "aria-selected": selected,
    onClick,
    onDoubleClick,
  };
}
