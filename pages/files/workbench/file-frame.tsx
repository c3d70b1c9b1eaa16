import { useQueryClient } from "@tanstack/react-query";
import type { DragEvent, ReactNode } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { type FileEntry, isPlainFolder, placeholderFileEntry } from "~/pages/repositories/file-entry.ts";
import { fileKindIconOf } from "~/pages/repositories/kinds/file-kind-icon.tsx";
import { kitDisplayName } from "~/pages/repositories/kinds/kit-paths.ts";
import { baseName, parentPath } from "~/pages/repositories/path-names.ts";
import type { FinderPlace } from "~/pages/repositories/places.ts";
import { knownFileEntry } from "~/pages/repositories/queries.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CommandDialogs } from "../finder/command-dialogs.tsx";
import { FileMenuArea } from "../finder/file-menu-area.tsx";
import { FileMenuItems } from "../finder/file-menu.tsx";
import { finderCrumbs } from "../finder/finder-crumbs.ts";
import { FolderBreadcrumbs } from "../finder/folder-breadcrumbs.tsx";
import { fileAttributes } from "../finder/item-attributes.ts";
import { SavingNotice } from "../finder/saving-notice.tsx";
import type { useFileCommands } from "../finder/use-file-commands.ts";
import { useFileDrags } from "../finder/use-file-drags.ts";
import type { FinderStep } from "../finder/use-finder-history.ts";
import { holderIn } from "../finder/use-finder-list.ts";
import { useSaveSelection } from "../finder/use-save-selection.ts";
import { DragStack } from "../pictures/drag-stack.tsx";
import { FileMark } from "../pictures/file-preview.tsx";

interface FileFrameProps {
  readonly workspaceId: string;
  readonly path: string;
  readonly file: FileEntry | undefined;
  readonly source: RepositorySource | undefined;
  /** Unknown while the places are. */
  readonly place: FinderPlace | undefined;
  /** The way to the file begins with its place. */
  readonly hasPlaces: boolean;
  /** What it holds shows the way to itself. */
  readonly isPathless: boolean;
  readonly commands: ReturnType<typeof useFileCommands>;
  readonly onOpenFolder: (step: FinderStep) => void;
  /** An editor has a menu of its own. */
  readonly hasMenu: boolean;
  readonly children: ReactNode;
}

/** Around an open file: where it lies, what can be done with it, and how that goes. */
export function FileFrame(props: FileFrameProps) {
  const { workspaceId, path, file, source, place, hasPlaces, commands, onOpenFolder, hasMenu } = props;
  const repositoryId = place?.repositoryId ?? "";
  const cache = useQueryClient();
  const downloads = useSaveSelection(source);
  const drags = useFileDrags({
    repositoryId,
    canDrag: ({ pending }) => !pending,
    itemsOf: () => [path],
    canDrop: () => file !== undefined && commands.allows("move", [file]) && !commands.busy,
    onMove: commands.moveInto,
  });
  /** Whoever goes to a folder around the file finds there what they come out of. */
  const goOut = (step: FinderStep): void => {
    const item = holderIn(step.folder ?? "/", path);
    // What the Finder may not list would open again.
    onOpenFolder(baseName(item).startsWith(".") ? step : { ...step, file: item });
  };
  const entry = file ?? placeholderFileEntry(workspaceId, path);
  const hasPicture = /^(?:image|video)\//.test(entry.content?.mimeType ?? "");
  const crumbs = [
    ...finderCrumbs(place, hasPlaces, parentPath(path), goOut),
    {
      key: path,
      label: kitDisplayName(entry.name),
      icon: fileKindIconOf(entry),
      ...(hasPicture && { mark: <FileMark file={entry} repositoryId={repositoryId} className="size-4" /> }),
      drag: file && ((event: DragEvent) => drags.start(event, file)),
    },
  ];
  const isOwnMenu = file !== undefined && hasMenu && !isPlainFolder(file) && !file.kit;
  return (
    <>
      <FileMenuArea
        className="flex min-h-0 min-w-0 flex-1 flex-col"
        {...drags.handlers}
        fileAt={(at) =>
          file && at === path ? file : knownFileEntry(cache, { workspaceId, repoId: repositoryId }, at)
        }
        renderMenu={(on) => (
          <FileMenuItems
            file={on}
            paths={[on.path]}
            source={source}
            busy={commands.busy || downloads.isPreparing}
            allows={(action) => commands.allows(action, [on])}
            onOpen={
              on.directory && on.path !== path
                ? () => goOut({ project: place?.id, folder: on.path })
                : undefined
            }
            onDownload={() => downloads.save(on, [on.path])}
            onAction={(action) => commands.act(action, [on])}
          />
        )}
      >
        {!props.isPathless && (
          <FolderBreadcrumbs
            crumbs={crumbs}
            over={drags.over}
            onTop={() => goOut({})}
            topDropPath={hasPlaces ? undefined : "/"}
          />
        )}
        {commands.error && !commands.dialog ? (
          <ErrorNotice variant="strip" retry={commands.clearError} retryLabel="Dismiss">
            {errorText(commands.error)}
          </ErrorNotice>
        ) : null}
        <SavingNotice saves={downloads.saves} />
        <div {...fileAttributes(isOwnMenu ? path : undefined)} className="min-h-0 flex-1">
          {props.children}
        </div>
      </FileMenuArea>
      {drags.dragged && (
        <DragStack
          repositoryId={repositoryId}
          files={[drags.dragged.file]}
          count={1}
          origin={drags.dragged.at}
        />
      )}
      {source && (
        <CommandDialogs source={source} owner={place?.name ?? "Finder"} hidden={false} commands={commands} />
      )}
    </>
  );
}
