/*
 * Draws the items of the Finder's grid, each as one button that holds a picture and a name.
 * Selection, clicks and drag state come from a shared hook, while data attributes mark the button
 * so that handlers higher up can find the item, its path and its index again. The label and icon
 * of a place are also used by the table's rows, so a change to them shows in both layouts.
 */
import { memo, useId } from "react";
import { type FileEntry, isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { DriveGlyph } from "~/pages/repositories/kinds/drive-glyph.tsx";
import { fileKindLabel } from "~/pages/repositories/kinds/kind-label.ts";
import { type FinderPlace, libraryId, mineId } from "~/pages/repositories/places.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { LibraryIcon, PersonIcon, ProjectIcon } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { FilePreview } from "../pictures/file-preview.tsx";
import { useItem } from "./file-items.ts";
import { FileMarks } from "./file-marks.tsx";
import { fileAttributes, folderAttributes, itemAttributes, placeAttributes } from "./item-attributes.ts";

/**
 * Selection and drop target are styled through aria-pressed and data-over, so those attributes
 * have to stay on the same element as this class.
 */
const cardClass = cn(
  "film flex min-w-0 flex-col gap-2 rounded-xl p-3 text-start over:film-state-hover",
  "focus-visible:film-state-hover aria-pressed:film-state-selected data-over:shadow-ui-selected",
);

interface CardProps {
  /**
   * Counted among all items and not just the drawn ones, as it is written to the page and read
   * back from there.
   */
  readonly index: number;
  /** It has just come, and shows that. */
  readonly isNew: boolean;
}

export const PlaceCard = memo(function PlaceCard({
  place,
  index,
  isNew,
}: CardProps & { readonly place: FinderPlace }) {
  // Unlike a file, a place takes no drag handlers here: it carries its own attribute, by which a
  // drag over it can be recognized.
  const { selected, button } = useItem({ id: place.id, place });
  return (
    <button
      {...button}
      {...itemAttributes(place.id, index)}
      {...placeAttributes(place.id)}
      aria-label={placeLabel(place)}
      aria-pressed={selected}
      className={cn(cardClass, isNew && "animate-enter")}
    >
      <span className="relative grid aspect-square place-items-center">
        <DriveGlyph className="h-4/5" />
        <span className="absolute pb-[24%] text-fg-secondary">
          <PlaceIcon id={place.id} className="size-8" />
        </span>
      </span>
      <span className="flex w-full justify-center">
        <MiddleTruncatedName name={place.name} />
      </span>
    </button>
  );
});

/**
 * The library and the person's own files go by their bare names. Any other id is taken for a
 * Space, so a place named "Film" is read out as "Select Space Film".
 */
export function placeLabel({ id, name }: FinderPlace): string {
  return id === libraryId || id === mineId ? `Select ${name}` : `Select Space ${name}`;
}

export function PlaceIcon({ id, className }: { readonly id: string; readonly className?: string }) {
  // Tests the two fixed ids in turn and falls back to the project icon, in step with the label
  // above.
  const Icon = id === libraryId ? LibraryIcon : id === mineId ? PersonIcon : ProjectIcon;
  // Hidden from screen readers, as the name beside it or the button's label already says what it
  // is.
  return <Icon aria-hidden className={className} />;
}

interface FileCardProps extends CardProps {
  readonly file: FileEntry;
  /**
   * Goes on to the preview, which gets the file and its repository together.
   */
  readonly repositoryId: string;
  /** How far the service is with what the file shows. */
  readonly indexing: string | undefined;
}

/**
 * Memoized, so a card is drawn again only when its props or what it reads through the hook change.
 * Props built anew on each render of the list would undo that.
 */
export const FileCard = memo(function FileCard(props: FileCardProps) {
  const { file, index, isNew, repositoryId, indexing } = props;
  // Only a plain folder passes its path on as a drop target; for other files the path is
  // undefined, and the value of over then marks nothing.
  const { selected, isMoving, over, now, button } = useItem({ id: file.id, file });
  const name = entryDisplayName(file);
  // Unique to each card, so that the button's description points to its own hidden text with the
  // kind of file.
  const kind = useId();
  return (
    <button
      {...button}
      {...itemAttributes(file.id, index)}
      {...fileAttributes(file.path)}
      {...folderAttributes(isPlainFolder(file) ? file.path : undefined, over)}
      draggable
      onDragStart={(event) => now().drags.start(event, file)}
      aria-label={`Select ${name}`}
      aria-describedby={kind}
      aria-pressed={selected}
      title={name}
      className={cn(cardClass, isMoving && "opacity-50", isNew && "animate-enter")}
    >
      <span id={kind} hidden>
        {fileKindLabel(file)}
      </span>
      <span data-drag-picture className="block">
        <FilePreview
          file={file}
          repositoryId={repositoryId}
          fit="inset"
          label={file.kit && fileKindLabel(file)}
        />
      </span>
      <span className="flex w-full items-center justify-center gap-1">
        <MiddleTruncatedName name={name} />
        <FileMarks file={file} indexing={indexing} />
      </span>
    </button>
  );
});
