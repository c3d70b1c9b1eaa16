/*
 * Draws the same items as the cards, but as table rows with columns for date, kind and size. The
 * row carries the marks, the selection and the drag, while a button inside it holds the name and
 * can take the focus. Columns drop out as the list gets narrower, by classes that the header can
 * share. Places fill the columns they have no value for with a dash.
 */
import { memo, useId } from "react";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { type FinderPlace, libraryId, mineId } from "~/pages/repositories/places.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { formatShortDate } from "~/pages/ui/format.ts";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { FileMark } from "../pictures/file-preview.tsx";
import { useItem } from "./file-items.ts";
import { FileMarks } from "./file-marks.tsx";
import { fileAttributes, folderAttributes, itemAttributes, placeAttributes } from "./item-attributes.ts";
import { PlaceIcon, placeLabel } from "./item-cards.tsx";

/** From which width of the list a column has room. */
export const columnClasses = {
  modified: "hidden w-34 @min-[30rem]:table-cell",
  kind: "hidden w-36 @min-[39rem]:table-cell",
  size: "w-20 text-end",
} as const;

/**
 * The row lights up when the button inside has visible focus, as the row itself isn't what is
 * focused. Its rounded corners are put on the first and last cells, so a new column at either end
 * takes them over.
 */
const rowClass = cn(
  "h-9 rounded-lg whitespace-nowrap text-fg-secondary hover:bg-state-hover has-focus-visible:bg-state-hover",
  "aria-selected:bg-state-selected data-over:bg-accent-tint [&>td]:px-3 [&>td]:first:rounded-s-lg [&>td]:last:rounded-e-lg",
);
/**
 * The min-w-0 lets the button get narrower than its text, which gives a long name room to be
 * shortened instead of pushing the marks out.
 */
const nameClass = "flex min-w-0 flex-1 items-center gap-2 text-start text-fg";

interface RowProps {
  /**
   * Starts at 0 and leaves out the header, which is counted only where the row is numbered for
   * screen readers.
   */
  readonly index: number;
  /** It has just come, and shows that. */
  readonly isNew: boolean;
}

/**
 * The date and kind cells use the same column classes as a file's row, so both kinds of row lose a
 * column at the same width.
 */
export const PlaceRow = memo(function PlaceRow({
  place,
  index,
  isNew,
}: RowProps & { readonly place: FinderPlace }) {
  // The button's props are used twice: whole on the button, and in part on the row, so that a
  // click beside the name counts as well.
  const { selected, button } = useItem({ id: place.id, place });
  return (
    <tr
      {...rowProps(place.id, index, selected, button)}
      {...placeAttributes(place.id)}
      className={cn(rowClass, isNew && "animate-enter")}
    >
      <td>
        <button {...button} aria-label={placeLabel(place)} aria-pressed={selected} className={nameClass}>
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
  // Whatever is neither the library nor the person's own place is a Space, in line with its label
  // and icon.
  return id === mineId ? "Your files" : "Space";
}

interface FileRowProps extends RowProps {
  readonly file: FileEntry;
  /**
   * Needed only for the small picture in front of the name.
   */
  readonly repositoryId: string;
  /** How far the service is with what the file shows. */
  readonly indexing: string | undefined;
}

export const FileRow = memo(function FileRow(props: FileRowProps) {
  const { file, index, isNew, repositoryId, indexing } = props;
  // A file being moved is faded but stays in the table. The value of over matters only to plain
  // folders, as other files give no path to compare it with.
  const { selected, isMoving, over, now, button } = useItem({ id: file.id, file });
  const name = entryDisplayName(file);
  // Put on the kind cell, which describes the button. That still works when the column is hidden
  // in a narrow list, as a description may refer to hidden text.
  const kind = useId();
  return (
    <tr
      {...rowProps(file.id, index, selected, button)}
      {...fileAttributes(file.path)}
      {...folderAttributes(isPlainFolder(file) ? file.path : undefined, over)}
      draggable
      onDragStart={(event) => now().drags.start(event, file)}
      className={cn(rowClass, isMoving && "opacity-50", isNew && "animate-enter")}
    >
      <td>
        <span className="flex min-w-0 items-center gap-2">
          <button
            {...button}
            aria-label={`Select ${name}`}
            aria-describedby={kind}
            aria-pressed={selected}
            title={name}
            className={nameClass}
          >
            <FileMark file={file} repositoryId={repositoryId} />
            <MiddleTruncatedName name={name} />
          </button>
          <FileMarks file={file} indexing={indexing} />
        </span>
      </td>
      <td className={columnClasses.modified}>{formatShortDate(file.updatedAt)}</td>
      <td id={kind} className={cn(columnClasses.kind, "truncate")}>
        {fileKindLabel(file)}
      </td>
      <td className={columnClasses.size}>{formatSizeDecimal(file.content?.sizeBytes)}</td>
    </tr>
  );
});

/** The header is the first row to who can't see the table. */
function rowProps(
  id: string,
  index: number,
  selected: boolean,
  { onClick, onDoubleClick }: ReturnType<typeof useItem>["button"],
) {
  // Rows are numbered from 1 and the header has that number, so index 0 becomes 2 and index 41
  // becomes 43. The index counts all items, which keeps the numbers right when only some rows are
  // drawn. Just the two click handlers are taken from the button's props; the rest belongs on the
  // button.
  return {
    ...itemAttributes(id, index),
    "aria-rowindex": index + 2,
    "aria-selected": selected,
    onClick,
    onDoubleClick,
  };
}
