import type { DragEvent, ReactNode } from "react";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { ContextMenu, ContextMenuTrigger, MenuPopup } from "~/pages/ui/menu.tsx";
import type { RepositorySource } from "../client/branches.ts";
import { errorText } from "../client/errors.ts";
import {
  type FileEntry,
  isEditableEntry,
  isPlainFolder,
  placeholderFileEntry,
} from "../client/file-entry.ts";
import { parentPath } from "../client/path-names.ts";
import { SavingNotice } from "../finder/saving-notice.tsx";
import { FileMenuItems } from "../finder/file-menu.tsx";
import { FinderDialogs } from "../finder/finder-dialogs.tsx";
import { finderCrumbs } from "../finder/finder-crumbs.ts";
import { FolderBreadcrumbs } from "../finder/folder-breadcrumbs.tsx";
import { type FinderPlace, libraryId } from "../client/places.ts";
import type { useFileCommands } from "../finder/use-file-commands.ts";
import { useSaveSelection } from "../finder/use-save-selection.ts";
import { useFileDrags } from "../finder/use-file-drags.ts";
import type { FinderStep } from "../finder/use-finder-history.ts";
import { fileKindIconOf } from "../client/kinds/file-kind-icon.tsx";

interface FileFrameProps {
  readonly path: string;
  readonly file: FileEntry | undefined;
  readonly source: RepositorySource | undefined;
  /** Unknown while the places are. */
  readonly place: FinderPlace | undefined;
  /** The way to the file begins with its place. */
  readonly hasPlaces: boolean;
  readonly commands: ReturnType<typeof useFileCommands>;
  readonly onOpenFolder: (step: FinderStep & { readonly file?: string }) => void;
  /** An editor has a menu of its own. */
  readonly hasMenu: boolean;
  readonly children: ReactNode;
}

/** Around an open file: where it lies, what can be done with it, and how that goes. */
export function FileFrame(props: FileFrameProps) {
  const { path, file, source, place, hasPlaces, commands, onOpenFolder, hasMenu, children } = props;
  const downloads = useSaveSelection(source);
  const canManage = place !== undefined && place.id !== libraryId && isEditableEntry(file);
  const drags = useFileDrags({
    repositoryId: place?.repositoryId ?? "",
    canDrag: ({ pending }) => !pending,
    itemsOf: () => [path],
    canDrop: () => canManage && !commands.busy,
    onMove: commands.moveInto,
  });
  const entry = file ?? placeholderFileEntry("", path);
  const folder = parentPath(path);
  const crumbs = [
    ...finderCrumbs(place, hasPlaces, folder, onOpenFolder),
    {
      key: path,
      label: entry.name,
      icon: fileKindIconOf(entry),
      open: () => onOpenFolder({ project: place?.id, folder, file: path }),
      drag: file && ((event: DragEvent) => drags.start(event, file)),
    },
  ];
  return (
    <div className="flex min-h-0 min-w-0 flex-1 flex-col" {...drags.handlers}>
      <FolderBreadcrumbs crumbs={crumbs} over={drags.over} onTop={() => onOpenFolder({})} />
      {commands.error && !commands.dialog ? (
        <ErrorNotice variant="strip" retry={commands.clearError} retryLabel="Dismiss">
          {errorText(commands.error)}
        </ErrorNotice>
      ) : null}
      <SavingNotice saves={downloads.saves} />
      {file && hasMenu && !isPlainFolder(file) && !file.kit ? (
        <ContextMenu>
          <ContextMenuTrigger className="min-h-0 flex-1">{children}</ContextMenuTrigger>
          <MenuPopup aria-label={`Actions for ${file.name}`}>
            <FileMenuItems
              file={file}
              paths={[path]}
              source={source}
              busy={commands.busy || downloads.isPreparing}
              canManage={canManage}
              onDownload={() => downloads.save(file, [path])}
              onAction={(action) => {
                if (action === "rename") commands.open({ type: "rename", file });
                else if (action === "move") commands.open({ type: "move", paths: [path] });
                else commands.open({ type: "delete", files: [file] });
              }}
            />
          </MenuPopup>
        </ContextMenu>
      ) : (
        <div className="min-h-0 flex-1">{children}</div>
      )}
      {source && (
        <FinderDialogs source={source} owner={place?.name ?? "Finder"} hidden={false} commands={commands} />
      )}
    </div>
  );
}
