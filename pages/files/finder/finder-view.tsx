import { type RefObject, useEffect, useEffectEvent, useRef } from "react";
import { createPortal } from "react-dom";
import { answerFilesPlace } from "~/pages/base/files-place.ts";
import { useSharing } from "~/pages/base/shared-value.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { parentPath, shownNameOf } from "~/pages/repositories/path-names.ts";
import { useWhereabouts } from "~/pages/repositories/use-whereabouts.ts";
import { useLostFocus } from "~/pages/ui/focus/lost-focus.ts";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { usePersistedFlag } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { TreeIcon } from "~/pages/ui/icons.tsx";
import { MenuCaption } from "~/pages/ui/menu.tsx";
import { SidebarPortal } from "~/pages/ui/sidebar-portal.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { DragStack } from "../pictures/drag-stack.tsx";
import { FileMenuArea } from "./file-menu-area.tsx";
import { type Finder, FinderContext, readOnlyText, selectedFiles, useFinder } from "./finder-context.ts";
import { FinderDialogs } from "./finder-dialogs.tsx";
import { FinderFileMenu } from "./finder-file-menu.tsx";
import { FinderFiles } from "./finder-files.tsx";
import { FinderHead } from "./finder-head.tsx";
import { FinderNotices } from "./finder-notices.tsx";
import { FinderSearch } from "./finder-search.tsx";
import { noSearch } from "./finder-state.ts";
import { AddMenu, AddMenuItems, FinderToolbar } from "./finder-toolbar.tsx";
import { FolderSkill } from "./folder-skill.tsx";
import { FolderTree } from "./folder-tree.tsx";
import { FoldersPane, foldersFromPx } from "./folders-pane.tsx";
import { focusRow, partOf, rowAt } from "./item-attributes.ts";
import { useElementWidth } from "./use-element-width.ts";
import { type FinderOptions, useFinderOf } from "./use-finder.ts";
import { useNamedFile } from "./use-named-file.ts";
import { usePastedFiles } from "./use-pasted-files.ts";

interface FinderViewProps extends FinderOptions {
  /** The path that the address names, to be shown and selected. */
  readonly reveal: string;
  readonly onRevealed: () => void;
  readonly steps: { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined };
  /** Shows the files alone, and adds to them from this element of another head. */
  readonly listOnly?: { readonly addTo: Element | null } | undefined;
}

/** One folder of a place with all that people do to files, or the places where there are files. */
export function FinderView(props: FinderViewProps) {
  const { place, steps, listOnly } = props;
  const root = useRef<HTMLElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const searchField = useRef<HTMLInputElement>(null);
  const [areFoldersOn, setFoldersOn] = usePersistedFlag(localKeys.filesFolders, true);
  const width = useElementWidth(root);
  const hasRoomForFolders = !listOnly && width >= foldersFromPx;
  const finder = useFinderOf(props, {
    view: root,
    onPickFiles: () => picker.current?.click(),
  });
  const shared = useSharing<Finder | undefined>(finder);
  const { state, shown, query, drags, change } = finder;
  const { folder } = state;

  useNamedFile(props.reveal, finder, props.onRevealed);
  const isFile = shown.entry?.directory === false;
  const gone = shown.isGone && !isFile && shown.entry ? rawEntryOf(shown.entry)?.nodeId : undefined;
  const { isElsewhere } = useWhereabouts(shown.source, folder, gone);
  useEffect(() => {
    // From a folder that is gone, go to the one around it. When a file has taken its name, the page says so instead.
    if (shown.isGone && !isFile && !isElsewhere && folder !== "/")
      finder.navigate({ project: place?.id, folder: parentPath(folder) });
  });
  useLostFocus(root, finder.focus);
  const takeKeys = useEffectEvent(() => {
    takeFreeFocus(root.current);
    if (document.activeElement === root.current) finder.focus();
  });
  useEffect(() => {
    // When the Finder shows again, what stood in its place is gone, and the focus with it: the Finder takes it.
    const observer = new IntersectionObserver((changes) => {
      if (changes.at(-1)?.isIntersecting) takeKeys();
    });
    observer.observe(root.current!);
    return () => observer.disconnect();
  }, []);
  useFilesPlaceAnswer(root, () => {
    if (!place || query) return undefined;
    const selected = new Set(finder.selected());
    // As the person sees them: the agent may be asked for "the first one".
    const paths = shown.files.map(({ path }) => path).filter((path) => selected.has(path));
    return { repositoryId: place.repositoryId, folder, selected: paths };
  });
  usePastedFiles(root, (items) => {
    if (query) return;
    if (finder.isReadOnly) finder.tell(readOnlyText);
    else if (finder.canAdd) finder.upload(items, folder, true);
    else if (finder.isBusy) toast("Zumo is still busy with your files. Paste again in a moment.");
  });
  useFinderKeys(root, searchField, finder, steps);

  return (
    <FinderContext value={shared}>
      <FileMenuArea
        ref={root}
        aria-label={place ? `Files in ${shownNameOf(folder) || place.name}` : "Files"}
        tabIndex={-1}
        className="flex h-full min-h-0 flex-col outline-none"
        {...drags.handlers}
        fileAt={finder.fileAt}
        renderMenu={(file) => <FinderFileMenu file={file} />}
        renderElsewhere={(target) =>
          target.closest(".library-results") &&
          place &&
          !query && (
            <>
              <MenuCaption>Add to this folder</MenuCaption>
              <AddMenuItems />
            </>
          )
        }
      >
        <FinderHead />
        {listOnly ? (
          listOnly.addTo && createPortal(<AddMenu />, listOnly.addTo)
        ) : (
          <FinderToolbar
            steps={steps}
            search={
              <FinderSearch
                field={searchField}
                value={state.search}
                onChange={(search) => change({ type: "search", search })}
                hasPlaces={finder.places.length > 0}
                isVisible={() => root.current?.checkVisibility() ?? false}
                onDown={() => {
                  const first = rowAt(partOf(root.current, "list")!, 0);
                  if (first) focusRow(first);
                }}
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
        )}
        <FinderNotices />
        {!listOnly && <FolderSkill />}
        <div className="flex min-h-0 flex-1">
          <FinderFiles />
          {hasRoomForFolders && areFoldersOn && (
            <FoldersPane room={width} onHide={() => setFoldersOn(false)}>
              <SidebarPortal label="Finder">{() => <FolderTree />}</SidebarPortal>
            </FoldersPane>
          )}
        </div>
      </FileMenuArea>
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        aria-label="Choose files to upload"
        onChange={({ currentTarget }) => {
          finder.upload([...(currentTarget.files ?? [])], folder);
          // The same file can be picked again.
          currentTarget.value = "";
        }}
      />
      <DraggedFiles />
      <FinderDialogs />
    </FinderContext>
  );
}

/** What is dragged hangs at the pointer. */
function DraggedFiles() {
  const dragged = useFinder(({ drags }) => drags.dragged);
  const files = useFinder(({ shown }) => shown.files);
  const repositoryId = useFinder(({ state }) => state.repositoryId);
  if (!dragged) return null;
  const { file, paths, at } = dragged;
  const others = files.filter(({ path }) => path !== file.path && paths.includes(path));
  return <DragStack repositoryId={repositoryId} files={[file, ...others]} count={paths.length} origin={at} />;
}

function useFinderKeys(
  root: RefObject<HTMLElement | null>,
  searchField: RefObject<HTMLInputElement | null>,
  finder: Finder,
  steps: FinderViewProps["steps"],
): void {
  const { state, change, commands } = finder;
  const isInSearch = (): boolean =>
    searchField.current !== null && document.activeElement === searchField.current;
  useShortcuts("library", root, {
    "library.clear": {
      when: () => !commands.dialog && (isInSearch() || state.selection.ids.size > 0),
      run() {
        if (!isInSearch()) change({ type: "clear" });
        else if (state.search.text) change({ type: "search", search: noSearch });
        else finder.focus();
      },
    },
    "library.delete": {
      when: () =>
        !commands.dialog &&
        !finder.isBusy &&
        selectedFiles(finder).length > 0 &&
        finder.allows("delete", finder.selected()),
      run: () => finder.act("delete", finder.selected()),
    },
    "library.back": { when: () => steps.back !== undefined, run: () => steps.back?.() },
    "library.forward": { when: () => steps.forward !== undefined, run: () => steps.forward?.() },
  });
}

function useFilesPlaceAnswer(
  root: RefObject<HTMLElement | null>,
  place: Parameters<typeof answerFilesPlace>[0],
): void {
  const answer = useEffectEvent(() => (root.current?.checkVisibility() ? place() : undefined));
  useEffect(() => answerFilesPlace(() => answer()), []);
}
