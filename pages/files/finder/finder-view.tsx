import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { answerFilesPlace } from "~/pages/base/files-place.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { billingWay } from "~/pages/base/ways.ts";
import { useSharing } from "~/pages/conversation/live/shared-value.ts";
import { SkillHeader } from "~/pages/settings/skills/skill-header.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { usePersistedFlag } from "~/pages/ui/hooks.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { TreeIcon } from "~/pages/ui/icons.tsx";
import { MenuCaption } from "~/pages/ui/menu.tsx";
import { Notice } from "~/pages/ui/notice.tsx";
import { SidebarPortal } from "~/pages/ui/sidebar-portal.tsx";
import { errorText, isQuotaExhausted } from "../client/errors.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { parentPath } from "../client/path-names.ts";
import { PlaceHistoryDialog } from "../history/place-history-dialog.tsx";
import { RecentlyDeletedDialog } from "../history/recently-deleted-dialog.tsx";
import { DragStack } from "../pictures/drag-stack.tsx";
import { FilePeekDialog } from "../preview/file-peek-dialog.tsx";
import { FileMenuArea } from "./file-menu-area.tsx";
import { FileMenuItems } from "./file-menu.tsx";
import { type Finder, FinderContext, readOnlyText } from "./finder-context.ts";
import { FinderDialogs } from "./finder-dialogs.tsx";
import { FinderFiles } from "./finder-files.tsx";
import { FinderHead } from "./finder-head.tsx";
import { FinderSearch } from "./finder-search.tsx";
import { noSearch } from "./finder-state.ts";
import { AddMenu, AddMenuItems, FinderToolbar } from "./finder-toolbar.tsx";
import { FolderTree } from "./folder-tree.tsx";
import { FoldersPane, foldersFromPx } from "./folders-pane.tsx";
import { SavingNotice } from "./saving-notice.tsx";
import { useElementWidth } from "./use-element-width.ts";
import { type FinderOptions, useFinderOf } from "./use-finder.ts";
import { useEntryKeys } from "./use-entry-keys.ts";
import { usePastedFiles } from "./use-pasted-files.ts";
import { useRevealElsewhere } from "./use-reveal-elsewhere.ts";

interface FinderViewProps extends FinderOptions {
  readonly steps: { readonly back?: (() => void) | undefined; readonly forward?: (() => void) | undefined };
  readonly failure?: { readonly message: string; readonly retry: () => void } | undefined;
  /** Shows the files alone, and adds to them from this element of another head. */
  readonly listOnly?: { readonly addTo: Element | null } | undefined;
}

/** One folder of a place with all that people do to files, or the places where there are files. */
export function FinderView(props: FinderViewProps) {
  const { workspaceId, place, steps, listOnly } = props;
  const root = useRef<HTMLElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const searchField = useRef<HTMLInputElement>(null);
  const cache = useQueryClient();
  const [peeked, setPeeked] = useState<FileEntry>();
  const [dialog, setDialog] = useState<"history" | "deleted">();
  const [notice, setNotice] = useState("");
  const [areFoldersOn, setFoldersOn] = usePersistedFlag(localKeys.filesFolders, true);
  const width = useElementWidth(root);
  const hasRoomForFolders = !listOnly && width >= foldersFromPx;
  const focusRoot = (): void => root.current?.focus({ preventScroll: true });
  const finder = useFinderOf(props, {
    onPeek: setPeeked,
    onPickFiles: () => picker.current?.click(),
    onNotice: setNotice,
    onFocus: focusRoot,
  });
  const shared = useSharing<Finder | undefined>(finder);
  const { state, shown, query, commands, saves, drags, change } = finder;
  const { folder } = state;
  const { source } = shown;

  useRevealElsewhere(finder.reveal, shown, {
    onStart: props.onRevealed,
    onFound: (file) => finder.open({ id: file.id, file }, false),
    onMissing: setNotice,
  });
  useEffect(() => {
    // A folder that is gone leads to the one around it. Where a file has its name now, that is told instead.
    const isFile = shown.entry?.directory === false;
    if (shown.isGone && !isFile && folder !== "/")
      finder.navigate({ project: place?.id, folder: parentPath(folder) });
  });
  useFilesPlaceAnswer(root, () =>
    place && !query
      ? { repositoryId: place.repositoryId, folder, selected: listed(finder).map(({ path }) => path) }
      : undefined,
  );
  usePastedFiles(root, (items) => {
    if (query) return;
    if (finder.isReadOnly) setNotice(readOnlyText);
    else if (finder.canAdd) finder.upload(items, folder, true);
  });
  useEntryKeys(root, finder);
  useFinderKeys(root, searchField, finder, steps);

  const error = finder.error ?? shown.error;
  const retry = (): void => {
    finder.clearErrors();
    void finder.refresh();
    void cache.refetchQueries({ type: "active", predicate: ({ state: { status } }) => status === "error" });
    props.failure?.retry();
  };
  const menuFor = (file: FileEntry, paths = finder.targetsOf(file)) => (
    <FileMenuItems
      file={file}
      paths={paths}
      source={source}
      busy={finder.isBusy || saves.isPreparing}
      canManage={finder.canManage(file)}
      onOpen={() => {
        setPeeked(undefined);
        finder.open({ id: file.id, file }, false);
      }}
      onDownload={() => saves.save(file, paths)}
      onAction={(action) => {
        // The file may soon be elsewhere.
        setPeeked(undefined);
        finder.act(action, paths);
      }}
    />
  );
  const skill = !query && !listOnly && shown.entry?.skill ? shown.entry : undefined;
  const [selected, ...others] = listed(finder);
  return (
    <FinderContext value={shared}>
      <FileMenuArea
        ref={root}
        aria-label="Files"
        tabIndex={-1}
        className="flex h-full min-h-0 flex-col outline-none"
        {...drags.handlers}
        fileAt={finder.fileAt}
        renderMenu={(file) => menuFor(file)}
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
            onHistory={() => setDialog("history")}
            onDeleted={() => setDialog("deleted")}
            onRefresh={retry}
            search={
              <FinderSearch
                field={searchField}
                value={state.search}
                onChange={(search) => change({ type: "search", search })}
                hasPlaces={finder.places.length > 0}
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
        )}
        {(error || props.failure) && !commands.dialog ? (
          <ErrorNotice
            variant="strip"
            way={isQuotaExhausted(finder.error) ? billingWay : undefined}
            retry={retry}
            retryLabel="Refresh"
          >
            {error ? errorText(error) : props.failure?.message}
          </ErrorNotice>
        ) : null}
        {notice && <Notice onDismiss={() => setNotice("")}>{notice}</Notice>}
        <SavingNotice saves={saves.saves} />
        {skill && (
          <SkillHeader
            workspaceId={workspaceId}
            repositoryId={state.repositoryId}
            path={skill.path}
            tab="files"
            onTab={(tab) => tab === "details" && finder.openTab(skill, state.repositoryId)}
            actions={
              finder.canManage(skill)
                ? {
                    onRename: () => finder.act("rename", [skill.path]),
                    onMove: () => finder.act("move", [skill.path]),
                    onDelete: () => finder.act("delete", [skill.path]),
                  }
                : undefined
            }
          />
        )}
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
      {drags.dragged && (
        <DragStack
          repositoryId={state.repositoryId}
          files={[
            drags.dragged.file,
            ...shown.files.filter(
              ({ path }) => path !== drags.dragged?.file.path && drags.dragged?.paths.includes(path),
            ),
          ]}
          count={drags.dragged.paths.length}
          origin={drags.dragged.at}
        />
      )}
      {source && (
        <FinderDialogs
          source={source}
          owner={place?.name ?? ""}
          hidden={finder.view.hidden}
          commands={commands}
        />
      )}
      {place && source && (
        <>
          <PlaceHistoryDialog
            place={place}
            source={source}
            selected={others.length === 0 ? selected : undefined}
            open={dialog === "history"}
            onClose={() => setDialog(undefined)}
            onRestored={finder.refresh}
          />
          <RecentlyDeletedDialog
            place={place}
            source={source}
            open={dialog === "deleted"}
            onClose={() => setDialog(undefined)}
            onRestored={finder.refresh}
          />
        </>
      )}
      {peeked && source && (
        <FilePeekDialog
          file={peeked}
          source={source}
          onClose={() => setPeeked(undefined)}
          menu={menuFor(peeked, [peeked.path])}
        />
      )}
    </FinderContext>
  );
}

/** What is selected among the files of the folder. */
function listed({ shown, selected }: Finder): readonly FileEntry[] {
  const paths = new Set(selected());
  return paths.size === 0 ? [] : shown.loaded.filter(({ path }) => paths.has(path));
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
        else searchField.current?.blur();
      },
    },
    "library.delete": {
      when() {
        const files = listed(finder);
        return !commands.dialog && !finder.isBusy && files.length > 0 && files.every(finder.canManage);
      },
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
