import { memo } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { LibraryIcon, PersonIcon, ProjectIcon } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { type FileEntry, isPlainFolder } from "../client/file-entry.ts";
import { DriveGlyph } from "../client/kinds/drive-glyph.tsx";
import { entryDisplayName } from "../client/kinds/display-name.ts";
import { fileKindLabel } from "../client/kinds/kind-label.ts";
import { FilePreview } from "../pictures/file-preview.tsx";
import { type ItemHandlers, itemButtonProps } from "./file-items.ts";
import { ConflictBadge, SyncPendingMark } from "./file-marks.tsx";
import { type FinderPlace, libraryId, mineId } from "../client/places.ts";

const cardClass = cn(
  "film flex min-w-0 flex-col gap-2 rounded-xl p-3 text-start over:film-state-hover",
  "aria-pressed:film-state-selected focus-visible:shadow-ui-selected data-over:shadow-ui-selected",
);

interface PlaceCardProps {
  readonly place: FinderPlace;
  readonly index: number;
  readonly selected: boolean;
  readonly handlers: ItemHandlers;
}

export const PlaceCard = memo(function PlaceCard({ place, index, selected, handlers }: PlaceCardProps) {
  return (
    <button
      {...itemButtonProps({ id: place.id, place }, handlers)}
      data-file-id={place.id}
      data-index={index}
      data-place={place.id}
      aria-label={placeLabel(place)}
      aria-pressed={selected}
      className={cardClass}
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

export function placeLabel({ id, name }: FinderPlace): string {
  return id === libraryId || id === mineId ? `Select ${name}` : `Select Space ${name}`;
}

export function PlaceIcon({ id, className }: { readonly id: string; readonly className?: string }) {
  const Icon = id === libraryId ? LibraryIcon : id === mineId ? PersonIcon : ProjectIcon;
  return <Icon aria-hidden className={className} />;
}

interface FileCardProps {
  readonly file: FileEntry;
  readonly index: number;
  readonly repositoryId: string;
  readonly selected: boolean;
  readonly moving: boolean;
  readonly over: boolean;
  readonly handlers: ItemHandlers;
}

export const FileCard = memo(function FileCard(props: FileCardProps) {
  const { file, index, repositoryId, selected, moving, over, handlers } = props;
  const name = entryDisplayName(file);
  return (
    <button
      {...itemButtonProps({ id: file.id, file }, handlers)}
      data-file-id={file.id}
      data-index={index}
      data-folder-path={isPlainFolder(file) ? file.path : undefined}
      data-over={over || undefined}
      draggable
      onDragStart={(event) => handlers.drag(event, file)}
      aria-label={`Select ${name}`}
      aria-pressed={selected}
      title={name}
      className={cn(cardClass, moving && "opacity-50")}
    >
      <span data-drag-picture className="relative block">
        <FilePreview file={file} repositoryId={repositoryId} fit="inset" />
        {file.kit && (
          <span className="absolute start-1 bottom-1 rounded-sm bg-raised px-1.5 text-xs shadow-ui-card">
            {fileKindLabel(file)}
          </span>
        )}
      </span>
      <span className="flex w-full items-center justify-center gap-1">
        <MiddleTruncatedName name={name} />
        {file.pending && <SyncPendingMark name={name} />}
        <ConflictBadge file={file} />
      </span>
    </button>
  );
});
