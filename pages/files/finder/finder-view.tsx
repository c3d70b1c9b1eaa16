import { useQueryClient } from "@tanstack/react-query";
import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { answerFilesPlace } from "~/pages/base/files-place.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { BrowseView } from "~/pages/conversation/live/tabs/home-search.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { usePersistedFlag } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { TreeIcon } from "~/pages/ui/icons.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Notice } from "~/pages/ui/notice.tsx";
import { errorText } from "../client/errors.ts";
import { type FileEntry, isEditableEntry, placeholderFileEntry } from "../client/file-entry.ts";
import { isUnder, type Move, rebasePath } from "../client/moves.ts";
import { parentPath } from "../client/path-names.ts";
import { isSkillManifestPath } from "../client/skill-paths.ts";
import { PlaceHistoryDialog } from "../history/place-history-dialog.tsx";
import { RecentlyDeletedDialog } from "../history/recently-deleted-dialog.tsx";
import { FilePeekDialog } from "../preview/file-peek-dialog.tsx";
import { SkillSides } from "../client/kinds/skill-sides.tsx";
import { prefetchKit } from "../kits/kit-queries.ts";
import { useRepositorySync } from "../sync/use-repository-sync.ts";
import type { ItemHandlers, ShownItem } from "./file-items.ts";
import { type FileAction, FileMenuItems } from "./file-menu.tsx";
import { SavingNotice } from "./saving-notice.tsx";
import { FinderArea } from "./finder-area.tsx";
import { FinderDialogs } from "./finder-dialogs.tsx";
import { FileSearchResults } from "./file-search-results.tsx";
import { FinderSearch, noSearch } from "./finder-search.tsx";
import { FinderToolbar } from "./finder-toolbar.tsx";
import { finderCrumbs } from "./finder-crumbs.ts";
import { FolderBreadcrumbs } from "./folder-breadcrumbs.tsx";
import { FolderTree } from "./folder-tree.tsx";
import { FoldersPane, foldersFromPx } from "./folders-pane.tsx";
import { useElementWidth } from "./use-element-width.ts";
import { type FinderPlace, libraryId } from "../client/places.ts";
import { emptySelection, type SelectEvent, selectionReducer, topmostPaths } from "./selection.ts";
import { useFileCommands } from "./use-file-commands.ts";
import { useSaveSelection } from "./use-save-selection.ts";
import { useFileDrags } from "./use-file-drags.ts";
import { useFileUpload } from "./use-file-upload.ts";
import type { FinderStep } from "./use-finder-history.ts";
import { useFinderFocus } from "./use-finder-focus.ts";
import { useFinderSelection } from "./use-finder-selection.ts";
import { useFolder, useRefreshFiles } from "../listing/use-folder.ts";
import { usePastedFiles } from "./use-pasted-files.ts";
import { useRevealElsewhere } from "./use-reveal-elsewhere.ts";

interface FinderViewProps {
  readonly workspaceId: string;
  /** Whose files are shown; without one, the places themselves are. */
  readonly place: FinderPlace | undefined;
  /** All places there are; empty where the view keeps to one. */
  readonly places: readonly FinderPlace[];
  readonly placesPending: boolean;
  readonly folder: string;
  /** The path of a file to show and select. */
  readonly reveal: string;
  readonly onRevealed: () => void;
  readonly onNavigate: (step: FinderStep) => void;
  readonly view: BrowseView;
  readonly onView: (change: Partial<BrowseView>) => void;
  readonly steps: { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined };
  readonly onOpenTab: (file: FileEntry, repositoryId: string) => void;
  /** Tabs of what went elsewhere go along. */
  readonly onMoved: (moves: readonly Move[], repositoryId: string) => void;
  readonly failure?: { readonly message: string; readonly retry: () => void } | undefined;
  readonly children?: ReactNode;
}

const readOnlyText = "Shared is read-only. Only bots add files to it.";

/** One folder of a place with all that people do to files, or the places where there are files. */
export function FinderView(props: FinderViewProps) {
  const { workspaceId, place, places, folder, reveal, onRevealed, onNavigate, view, onView, steps } = props;
  const { onOpenTab } = props;
  const repositoryId = place?.repositoryId ?? "";
  const isReadOnly = place?.id === libraryId;
  const root = useRef<HTMLElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const cache = useQueryClient();
  const shown = useFolder(workspaceId, repositoryId, folder, view);
  const { source, files } = shown;
  const refresh = useRefreshFiles(workspaceId, repositoryId);
  const { live } = useRepositorySync(workspaceId, repositoryId, folder);
  const { selection, setSelection, follow } = useFinderSelection(folder);
  const [searched, setSearched] = useState({ folder, search: noSearch });
  const search = searched.folder === folder ? searched.search : noSearch;
  const setSearch = (next: typeof noSearch): void => setSearched({ folder, search: next });
  const searchField = useRef<HTMLInputElement>(null);
  const query = search.text.trim();
  const [peeked, setPeeked] = useState<FileEntry>();
  const [dialog, setDialog] = useState<"history" | "deleted">();
  const [notice, setNotice] = useState("");
  const [areFoldersOn, setFoldersOn] = usePersistedFlag(localKeys.filesFolders, true);
  const width = useElementWidth(root);
  const hasRoomForFolders = width >= foldersFromPx;
  const selected = selection.repositoryId === repositoryId ? selection.ids : emptySelection.ids;

  const go = (path: string): void =>
    onNavigate({ project: place?.id, folder: path === "/" ? undefined : path });
  const commands = useFileCommands({
    source,
    folder,
    refresh,
    onMoved(moves) {
      const newPath = (path: string): string =>
        moves.map(({ from, to }) => rebasePath(path, from, to)).find((next) => next !== undefined) ?? path;
      follow(newPath);
      if (newPath(folder) !== folder) go(newPath(folder));
      props.onMoved(moves, repositoryId);
    },
    onDeleted(path) {
      follow((id) => (isUnder(id, path) ? undefined : id));
      if (isUnder(folder, path)) go(parentPath(path));
    },
  });
  const uploads = useFileUpload(source, () => {
    if (!live) void refresh();
  });
  const downloads = useSaveSelection(source);
  const busy = commands.busy || uploads.busy;
  const canEditFolder = !isReadOnly && source !== undefined && isEditableEntry(shown.entry);
  const canAdd = canEditFolder && shown.entry?.directory === true && !busy;
  const canManage = (file: FileEntry): boolean => canEditFolder && isEditableEntry(file);
  const pathsWith = ({ id }: FileEntry): readonly string[] => (selected.has(id) ? [...selected] : [id]);

  const upload = (items: Parameters<typeof uploads.upload>[0], target: string): void => {
    if (busy) return;
    commands.clearError();
    uploads.upload(items, target);
  };
  const drags = useFileDrags({
    repositoryId,
    canDrag: (file) => !file.pending,
    itemsOf: pathsWith,
    canDrop: () => canAdd,
    onMove: commands.moveInto,
    onUpload: upload,
  });
  const act = (action: FileAction, paths: readonly string[]): void => {
    uploads.clearError();
    const entryOf = (path: string): FileEntry =>
      shown.loaded.find((file) => file.path === path) ?? placeholderFileEntry(workspaceId, path);
    if (action === "rename") commands.open({ type: "rename", file: entryOf(paths[0]!) });
    else if (action === "move")
      commands.open({ type: "move", paths: paths.filter((path) => !isSkillManifestPath(path)) });
    else commands.open({ type: "delete", files: topmostPaths(paths).map(entryOf) });
  };
  const open = (item: ShownItem, peek: boolean): void => {
    if ("place" in item) onNavigate({ project: item.place.id });
    else if (peek && !item.file.directory) setPeeked(item.file);
    else if (item.file.directory && !item.file.kit) go(item.file.path);
    else onOpenTab(item.file, repositoryId);
  };
  const topPlaces = place ? noPlaces : places;
  const select = (item: ShownItem, event: SelectEvent): void => {
    if (source && "file" in item && item.file.kit) prefetchKit(cache, source, item.file.path);
    setSelection((before) => selectionReducer(before, repositoryId, item, event, [...topPlaces, ...files]));
  };
  const handlers = useStableHandlers({ select, open, drag: drags.start });

  useRevealElsewhere(reveal, shown, {
    onStart: onRevealed,
    onFound: (file) => open({ id: file.id, file }, false),
    onMissing: setNotice,
  });
  useEffect(() => {
    // A folder that is gone leads to the one around it.
    if (shown.isGone && folder !== "/") go(parentPath(folder));
  });
  useFilesPlaceAnswer(root, () =>
    repositoryId && !query
      ? { repositoryId, folder, selected: files.filter(({ id }) => selected.has(id)).map(({ path }) => path) }
      : undefined,
  );
  usePastedFiles(root, (items) => {
    if (query) return;
    if (isReadOnly) setNotice(readOnlyText);
    else if (canAdd) upload(items, folder);
  });
  useFinderFocus(root, `${repositoryId}:${folder}`);
  const isInSearch = (): boolean => document.activeElement === searchField.current;
  const managed = shown.loaded.filter(({ id }) => selected.has(id));
  useShortcuts("library", root, {
    "library.clear": {
      when: () => !commands.dialog && (isInSearch() || selection.ids.size > 0),
      run() {
        if (!isInSearch()) setSelection(emptySelection);
        else if (search.text) setSearch(noSearch);
        else searchField.current?.blur();
      },
    },
    "library.delete": {
      when: () => !commands.dialog && !busy && managed.length > 0 && managed.every(canManage),
      run: () => act("delete", [...selected]),
    },
    "library.back": { when: () => steps.back !== undefined, run: () => steps.back?.() },
    "library.forward": { when: () => steps.forward !== undefined, run: () => steps.forward?.() },
  });

  const error = (commands.dialog ? undefined : (commands.error ?? uploads.error)) ?? shown.error;
  const retry = (): void => {
    commands.clearError();
    uploads.clearError();
    void refresh();
    void cache.refetchQueries({ type: "active", predicate: ({ state }) => state.status === "error" });
    props.failure?.retry();
  };
  return (
    <section
      ref={root}
      aria-label="Files"
      tabIndex={-1}
      className="flex h-full min-h-0 flex-col outline-none"
      {...drags.handlers}
    >
      <FolderBreadcrumbs
        crumbs={finderCrumbs(place, places.length > 0, folder, onNavigate)}
        over={drags.over}
        onTop={() => onNavigate(places.length > 0 ? {} : { project: place?.id })}
      />
      <FinderToolbar
        steps={steps}
        view={view}
        onView={onView}
        canAdd={canAdd}
        uploading={uploads.busy}
        onUpload={() => picker.current?.click()}
        onCreate={() => commands.open({ type: "create" })}
        onHistory={source && (() => setDialog("history"))}
        onDeleted={source && (() => setDialog("deleted"))}
        canRefresh={!busy && !shown.isFetching}
        onRefresh={retry}
        search={
          <FinderSearch
            field={searchField}
            value={search}
            onChange={setSearch}
            hasPlaces={places.length > 0}
            isVisible={() => root.current?.checkVisibility() ?? false}
          />
        }
      >
        {hasRoomForFolders && (
          <IconButton
            label={areFoldersOn ? "Hide folders" : "Show folders"}
            aria-pressed={areFoldersOn}
            onClick={() => setFoldersOn(!areFoldersOn)}
          >
            <TreeIcon />
          </IconButton>
        )}
      </FinderToolbar>
      {(error || props.failure) && !(commands.dialog?.type === "move") ? (
        <ErrorNotice variant="strip" retry={retry} retryLabel="Refresh">
          {error ? errorText(error) : props.failure?.message}
        </ErrorNotice>
      ) : null}
      {notice && <Notice onDismiss={() => setNotice("")}>{notice}</Notice>}
      <SavingNotice saves={downloads.saves} />
      {shown.entry?.skill && !query && (
        <SkillSides side="files" onChange={() => shown.entry && onOpenTab(shown.entry, repositoryId)} />
      )}
      <div className="flex min-h-0 flex-1">
        <FinderArea
          workspaceId={workspaceId}
          place={place}
          places={topPlaces}
          placesPending={!place && props.placesPending}
          folder={folder}
          shown={shown}
          results={
            query && (
              <FileSearchResults
                workspaceId={workspaceId}
                places={searchedPlaces(places, place)}
                query={query}
                entered={search.entered === query}
                onOpen={(of, path, directory) => {
                  if (!directory) onOpenTab(placeholderFileEntry(workspaceId, path), of);
                  else {
                    setSearch(noSearch);
                    onNavigate({
                      project: places.find((one) => one.repositoryId === of)?.id ?? place?.id,
                      folder: path,
                    });
                  }
                }}
              />
            )
          }
          view={view}
          onView={onView}
          selection={selection}
          setSelection={setSelection}
          moving={commands.moving.length > 0 ? commands.moving : drags.dragged}
          over={drags.over}
          handlers={handlers}
          canAdd={canAdd}
          busy={busy || downloads.isPreparing}
          canManage={canManage}
          pathsWith={pathsWith}
          onOpen={(file) => open({ id: file.id, file }, false)}
          onAction={act}
          onDownload={(file) => downloads.save(file, pathsWith(file))}
          onUpload={() => picker.current?.click()}
          onCreate={() => commands.open({ type: "create" })}
          onRefusedDrop={() => setNotice(readOnlyText)}
          reveal={reveal}
          onRevealed={(file) => {
            setSelection({ repositoryId, ids: new Set([file.id]), anchor: file.id });
            onRevealed();
          }}
          focusRoot={() => root.current?.focus({ preventScroll: true })}
        />
        {hasRoomForFolders && areFoldersOn && (
          <FoldersPane room={width} onHide={() => setFoldersOn(false)}>
            <FolderTree
              workspaceId={workspaceId}
              places={places.length > 0 || !place ? places : [place]}
              repositoryId={repositoryId}
              folder={folder}
              hidden={view.hidden}
              selection={selection}
              over={drags.over}
              onSelect={(item, of, event, items) =>
                setSelection((before) => selectionReducer(before, of, item, event, items))
              }
              onOpenTab={onOpenTab}
              onNavigate={({ project, folder: path }) =>
                onNavigate({ project, folder: path === "/" ? undefined : path })
              }
            />
          </FoldersPane>
        )}
      </div>
      {props.children}
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        aria-label="Choose files to upload"
        onChange={({ currentTarget }) => {
          upload([...(currentTarget.files ?? [])], folder);
          // The same file can be picked again.
          currentTarget.value = "";
        }}
      />
      {source && (
        <FinderDialogs source={source} owner={place?.name ?? ""} hidden={view.hidden} commands={commands} />
      )}
      {place && source && (
        <PlaceHistoryDialog
          place={place}
          source={source}
          selected={managed.length === 1 ? managed[0] : undefined}
          open={dialog === "history"}
          onClose={() => setDialog(undefined)}
          onRestored={refresh}
        />
      )}
      {place && source && (
        <RecentlyDeletedDialog
          place={place}
          source={source}
          open={dialog === "deleted"}
          onClose={() => setDialog(undefined)}
          onRestored={refresh}
        />
      )}
      {peeked && source && (
        <FilePeekDialog
          file={peeked}
          source={source}
          onClose={() => setPeeked(undefined)}
          menu={
            <FileMenuItems
              file={peeked}
              paths={[peeked.path]}
              source={source}
              busy={busy || downloads.isPreparing}
              canManage={canManage(peeked)}
              onOpen={() => {
                setPeeked(undefined);
                onOpenTab(peeked, repositoryId);
              }}
              onDownload={() => downloads.save(peeked, [peeked.path])}
              onAction={(action) => {
                // The file may soon be elsewhere.
                setPeeked(undefined);
                act(action, [peeked.path]);
              }}
            />
          }
        />
      )}
    </section>
  );
}

const noPlaces: readonly FinderPlace[] = [];

/** The place on screen is searched first. */
function searchedPlaces(
  places: readonly FinderPlace[],
  place: FinderPlace | undefined,
): readonly FinderPlace[] {
  return place ? [place, ...places.filter(({ id }) => id !== place.id)] : places;
}

/** The same object for as long as the view is shown, which does what the latest render would. */
function useStableHandlers(handlers: ItemHandlers): ItemHandlers {
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  return useMemo(
    () => ({
      select: (...given) => latest.current.select(...given),
      open: (...given) => latest.current.open(...given),
      drag: (...given) => latest.current.drag(...given),
    }),
    [],
  );
}

function useFilesPlaceAnswer(
  root: RefObject<HTMLElement | null>,
  place: Parameters<typeof answerFilesPlace>[0],
): void {
  const answer = useEffectEvent(() => (root.current?.checkVisibility() ? place() : undefined));
  useEffect(() => answerFilesPlace(() => answer()), []);
}
