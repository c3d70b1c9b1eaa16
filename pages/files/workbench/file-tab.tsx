import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { isNotFound } from "~/pages/api/errors.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { answerFilesPlace } from "~/pages/base/files-place.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PreviewSourceToggle } from "~/pages/ui/segmented.tsx";
import { errorText } from "../client/errors.ts";
import { type FileEntry, rawEntryOf } from "../client/file-entry.ts";
import { type Move, rebasePath } from "../client/moves.ts";
import { parentPath } from "../client/path-names.ts";
import { fileQuery } from "../client/queries.ts";
import { canWriteQuery } from "../client/repository-role.ts";
import { isInsideSkill, isSkillFolderPath } from "../client/skill-paths.ts";
import { useRepositorySource } from "../client/use-repository-source.ts";
import { type FileSide, FileSideButtons, FileSidePanel } from "../details/file-sides.tsx";
import { type FinderPlace, libraryId } from "../finder/places.ts";
import { useFileCommands } from "../finder/use-file-commands.ts";
import type { FinderStep } from "../finder/use-finder-history.ts";
import { useRefreshFiles } from "../finder/use-folder.ts";
import { PanelBar } from "../media-pieces/panel-bar.tsx";
import { DownloadIconButton } from "../preview/download-buttons.tsx";
import { isEditableText, isMarkdownName, isSvgName } from "../preview/preview-kinds.ts";
import { Opening } from "../viewer-support/opening.tsx";
import { previewTextQuery } from "../preview/preview-queries.ts";
import { useRepositorySync } from "../sync/use-repository-sync.ts";
import { AddToChatButton } from "./add-to-chat-button.tsx";
import { DocumentPane } from "./document-pane.tsx";
import { FileContent } from "./file-content.tsx";
import { FileFrame } from "./file-frame.tsx";
import { dropUnsavedEdit, unsavedEditKey, useUnsavedEditKeys } from "./unsaved-edits.ts";

interface FileTabProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly label: string;
  /** Unknown while the places are. */
  readonly place: FinderPlace | undefined;
  /** The way to the file begins with its place. */
  readonly hasPlaces: boolean;
  /** Shows what files are written in, not what they draw. */
  readonly asCode: boolean;
  readonly onAsCode: (asCode: boolean) => void;
  readonly side: FileSide | undefined;
  readonly onSide: (side: FileSide | undefined) => void;
  /** Opens another file, of the same place or of what everybody shares. */
  readonly onOpenFile: (path: string, shared: boolean) => void;
  readonly onOpenFolder: (step: FinderStep & { readonly file?: string }) => void;
  readonly onMoved: (moves: readonly Move[]) => void;
  /** The file is no more. */
  readonly onGone: () => void;
}

/** One file, kept up to date. Texts are edited in place. */
export function FileTab(props: FileTabProps) {
  const { workspaceId, repositoryId, path, label, place, asCode, onAsCode, onOpenFolder, onMoved, onGone } =
    props;
  const { side, onSide, onOpenFile } = props;
  const cache = useQueryClient();
  const { source, error: sourceError, retry } = useRepositorySource(workspaceId, repositoryId);
  const editKey = unsavedEditKey(repositoryId, path);
  const isUnsaved = useUnsavedEditKeys().has(editKey);
  const [isEditing, setEditing] = useState(isUnsaved);
  // Typing may also go on in another window's panel, or come back with the person.
  if (isUnsaved && !isEditing) setEditing(true);
  const {
    data: file,
    error,
    refetch,
    isFetching,
  } = useQuery({
    ...fileQuery(source, path),
    refetchInterval: ({ state }) => (isEditing && state.data?.pending ? pendingCheckMs : false),
  });
  useRepositorySync(workspaceId, repositoryId, "");
  useEffect(
    () => answerFilesPlace(() => ({ repositoryId, folder: parentPath(path), file: path })),
    [repositoryId, path],
  );
  const isGone = isNotFound(error);
  /** The tab goes, or becomes the one of the file's new place. */
  const isEnding = useRef(false);
  const leave = (): void => {
    if (!isEnding.current) onGone();
    isEnding.current = true;
  };
  const commands = useFileCommands({
    source,
    folder: parentPath(path),
    refresh: useRefreshFiles(workspaceId, repositoryId),
    onMoved(moves) {
      const [next] = moves.flatMap(({ from, to }) => rebasePath(path, from, to) ?? []);
      if (file?.skill && next && !isSkillFolderPath(next)) {
        // Elsewhere it is a folder like any other.
        onOpenFolder({ project: place?.id, folder: next });
        leave();
      } else if (next) {
        isEnding.current = true;
        onMoved(moves);
      }
    },
    onDeleted() {
      dropUnsavedEdit(editKey);
      leave();
    },
  });
  useEffect(() => {
    // What somebody has typed stays, and can be saved in the old place.
    if (isGone && !isUnsaved && !commands.busy) leave();
  });

  const isEditable = isEditableText(label) && place?.id !== libraryId;
  const { data: canWrite = false } = useQuery(canWriteQuery({ workspaceId, repoId: repositoryId }));
  const [head, setHead] = useState<HTMLElement | null>(null);
  const showSaved = async (text: string): Promise<void> => {
    try {
      // The page shows the new text at once, and reads nothing that it knows.
      const saved = await cache.fetchQuery({ ...fileQuery(source, path), staleTime: 0 });
      if (source) cache.setQueryData(previewTextQuery(source, saved).queryKey, text);
    } finally {
      setEditing(false);
      void cache.invalidateQueries({ queryKey: queryKeys.files(workspaceId) });
    }
  };
  const failure = sourceError ?? (isGone ? undefined : error);
  const content = (): ReactNode => {
    if (source && isEditing)
      return (
        <DocumentPane
          source={source}
          path={path}
          listed={isGone ? "" : file && versionOf(file)}
          isUnsaved={isUnsaved}
          onSaved={showSaved}
          onDone={() => setEditing(false)}
          head={(controls) => head && createPortal(controls, head)}
        />
      );
    if (failure && !file)
      return (
        <ErrorNotice
          variant="page"
          retry={() => (sourceError ? retry() : void refetch())}
          retrying={isFetching}
        >
          {errorText(failure)}
        </ErrorNotice>
      );
    if (!file || !source) return <Opening name={label} />;
    return (
      <FileContent
        // What a person has opened in one kit is nothing of another.
        key={path}
        file={file}
        source={source}
        asCode={asCode}
        onOpenFolder={() => onOpenFolder({ project: place?.id, folder: path })}
        onOpenFile={onOpenFile}
      />
    );
  };
  return (
    <div className="flex h-full min-h-0 flex-col">
      <PanelBar title={label}>
        <span ref={setHead} className="me-1 flex shrink-0 items-center gap-1 empty:hidden" />
        {isEditable && canWrite && !isEditing && file && (
          <Button variant="secondary" size="sm" className="me-1" onClick={() => setEditing(true)}>
            Edit
          </Button>
        )}
        {((isMarkdownName(path) && !isInsideSkill(path)) || isSvgName(path)) && !isUnsaved && (
          <PreviewSourceToggle
            source={asCode}
            onSource={(next) => {
              setEditing(false);
              onAsCode(next);
            }}
          />
        )}
        <FileSideButtons path={path} side={side} onSide={onSide} />
        <AddToChatButton repositoryId={repositoryId} path={path} disabled={!file} />
        <DownloadIconButton file={file} source={source} />
      </PanelBar>
      <div className="relative flex min-h-0 flex-1">
        <FileFrame
          path={path}
          file={file}
          source={source}
          place={place}
          hasPlaces={props.hasPlaces}
          commands={commands}
          onOpenFolder={onOpenFolder}
          hasMenu={!isEditing}
        >
          {content()}
        </FileFrame>
        <FileSidePanel
          workspaceId={workspaceId}
          repositoryId={repositoryId}
          path={path}
          side={side}
          onSide={onSide}
          onOpen={(other) => onOpenFile(other, false)}
        />
      </div>
    </div>
  );
}

const pendingCheckMs = 1000;

/** The version that the folder lists; none while it is still uploading. */
function versionOf(file: FileEntry): string {
  return file.pending ? "" : (rawEntryOf(file)?.selection?.admissionId ?? "");
}
