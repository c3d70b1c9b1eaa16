import { type Dispatch, type ReactNode, type SetStateAction, useRef, useState } from "react";
import type { BrowseView } from "~/pages/conversation/live/tabs/home-search.ts";
import { Button } from "~/pages/ui/button.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { ContextMenu, ContextMenuTrigger, MenuCaption, MenuPopup } from "~/pages/ui/menu.tsx";
import type { FileEntry } from "../client/file-entry.ts";
import type { ItemHandlers } from "./file-items.ts";
import { FileList } from "./file-list.tsx";
import { type FileAction, FileMenuItems } from "./file-menu.tsx";
import { AddMenuItems } from "./finder-toolbar.tsx";
import { startMarquee } from "./marquee.ts";
import { type FinderPlace, libraryId, mineId } from "../client/places.ts";
import { type FileSelection, updateSelection } from "./selection.ts";
import type { ShownFolder } from "../listing/use-folder.ts";

interface FinderAreaProps {
  readonly workspaceId: string;
  readonly place: FinderPlace | undefined;
  readonly places: readonly FinderPlace[];
  readonly placesPending: boolean;
  readonly folder: string;
  readonly shown: ShownFolder;
  /** Takes the place of the files while the person searches. */
  readonly results: ReactNode;
  readonly view: BrowseView;
  readonly onView: (change: Partial<BrowseView>) => void;
  readonly selection: FileSelection;
  readonly setSelection: Dispatch<SetStateAction<FileSelection>>;
  readonly moving: readonly string[];
  readonly over: string | undefined;
  readonly handlers: ItemHandlers;
  readonly canAdd: boolean;
  readonly busy: boolean;
  readonly canManage: (file: FileEntry) => boolean;
  readonly pathsWith: (file: FileEntry) => readonly string[];
  readonly onOpen: (file: FileEntry) => void;
  readonly onAction: (action: FileAction, paths: readonly string[]) => void;
  readonly onDownload: (file: FileEntry) => void;
  readonly onUpload: () => void;
  readonly onCreate: () => void;
  /** Somebody drags files onto the place that takes none. */
  readonly onRefusedDrop: () => void;
  readonly reveal: string;
  readonly onRevealed: (file: FileEntry) => void;
  readonly focusRoot: () => void;
}

/** Where the files lie: they are selected with a band, and have a menu each. */
export function FinderArea(props: FinderAreaProps) {
  const { place, folder, shown, results, selection, setSelection, over, canAdd } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const band = useRef<HTMLDivElement>(null);
  const [menuFile, setMenuFile] = useState<FileEntry>();
  const repositoryId = place?.repositoryId ?? "";
  return (
    <ContextMenu>
      <ContextMenuTrigger
        render={
          <div
            ref={scroller}
            data-folder-path={place && !results ? folder : undefined}
            data-over={(place && over === folder) || undefined}
            className="@container library-results relative min-h-0 min-w-0 flex-1 overflow-y-auto data-over:inset-ring-2 data-over:inset-ring-accent"
          />
        }
        onPointerDown={({ nativeEvent }) => {
          if (!scroller.current || !band.current || results) return;
          startMarquee(nativeEvent, scroller.current, band.current, (mode) => {
            props.focusRoot();
            return (ids) => setSelection(updateSelection(selection, repositoryId, mode, ids));
          });
        }}
        onDragEnter={({ target }) => {
          if (target instanceof Element && target.closest(`[data-place="${libraryId}"]`))
            props.onRefusedDrop();
        }}
        onContextMenuCapture={(event) => {
          const item = event.target instanceof Element && event.target.closest<HTMLElement>("[data-file-id]");
          const file = item ? shown.files.find(({ id }) => id === item.dataset["fileId"]) : undefined;
          setMenuFile(file);
          if (file || (!item && place && !results)) return;
          // Places and what was found have no menu.
          event.preventDefault();
          event.stopPropagation();
        }}
      >
        {results || <FinderContent {...props} />}
        <div
          ref={band}
          aria-hidden
          className="pointer-events-none absolute top-0 left-0 hidden rounded-sm bg-state-selected shadow-ui-edge data-active:block"
        />
      </ContextMenuTrigger>
      <MenuPopup aria-label={menuFile ? `Actions for ${menuFile.name}` : "Add to this folder"}>
        {menuFile ? (
          <FileMenuItems
            file={menuFile}
            paths={props.pathsWith(menuFile)}
            source={shown.source}
            busy={props.busy}
            canManage={props.canManage(menuFile)}
            onOpen={() => props.onOpen(menuFile)}
            onDownload={() => props.onDownload(menuFile)}
            onAction={(action) => props.onAction(action, props.pathsWith(menuFile))}
          />
        ) : (
          <>
            <MenuCaption>Add to this folder</MenuCaption>
            <AddMenuItems disabled={!canAdd} onUpload={props.onUpload} onCreate={props.onCreate} />
          </>
        )}
      </MenuPopup>
    </ContextMenu>
  );
}

function FinderContent(props: FinderAreaProps) {
  const { place, places, shown, view, onView, selection } = props;
  const repositoryId = place?.repositoryId ?? "";
  if (shown.error) return null;
  if (shown.isGone)
    return <EmptyState title="This folder is no longer available." size="section" icon={FolderIcon} />;
  if (shown.isLoading || props.placesPending) return <output className="sr-only">Loading files</output>;
  if (places.length === 0 && shown.files.length === 0)
    return <EmptyFolder place={place} canAdd={props.canAdd || props.busy} />;
  return (
    <>
      <FileList
        view={view}
        places={places}
        files={shown.files}
        repositoryId={repositoryId}
        selected={selection.repositoryId === repositoryId ? selection.ids : noIds}
        moving={props.moving}
        over={props.over}
        handlers={props.handlers}
        onSort={(sort) => onView({ sort, reverse: sort === view.sort && !view.reverse })}
        reveal={props.reveal}
        onRevealed={props.onRevealed}
      />
      {shown.hasMore && (
        <div className="flex justify-center p-4">
          <Button variant="secondary" size="sm" disabled={shown.isFetching} onClick={shown.loadMore}>
            Load more files
          </Button>
        </div>
      )}
    </>
  );
}

const noIds: ReadonlySet<string> = new Set();

function EmptyFolder({
  place,
  canAdd,
}: {
  readonly place: FinderPlace | undefined;
  readonly canAdd: boolean;
}) {
  const description =
    place?.id === libraryId
      ? "Files Zumo saves to Shared appear here, for everyone in your organization."
      : canAdd
        ? undefined
        : `Files Zumo saves ${place?.id === mineId ? "for you" : "in this Space"} appear here.`;
  return description === undefined ? (
    <EmptyState
      icon={FolderIcon}
      title="A place for your work"
      description="Upload your files or create a folder. Everything here belongs to your organization."
    />
  ) : (
    <EmptyState icon={FolderIcon} title="No files yet" description={description} />
  );
}
