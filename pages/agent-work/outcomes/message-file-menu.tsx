import { useQueryClient } from "@tanstack/react-query";
import { type MouseEvent, type ReactElement, use } from "react";
import { attachToChat } from "~/pages/base/attach-to-chat.ts";
import { mimeTypeFromName } from "~/pages/base/file-types.ts";
import { copyableMediaKind, copyMedia } from "~/pages/files/finder/copy-media.ts";
import { isSelected, updateSelection } from "~/pages/files/finder/selection.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/repositories/branches.ts";
import { type DragPoint, fileDragSource } from "~/pages/repositories/drag/file-drag-source.ts";
import { usePrefetchOnIntent } from "~/pages/repositories/drag/use-prefetch-on-intent.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { useSaveFiles } from "~/pages/repositories/use-save-files.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { AttachIcon, CopyIcon, DownloadIcon, FolderIcon, OpenFileIcon } from "~/pages/ui/icons.tsx";
import { ContextMenu, ContextMenuTrigger, MenuCaption, MenuItem, MenuPopup } from "~/pages/ui/menu.tsx";
import { openContextMenuFromKey } from "~/pages/ui/open-context-menu.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { FileSelectionContext } from "./file-selection-area.tsx";

interface MessageFileMenuProps {
  readonly repositoryId: string;
  /** With a leading slash. */
  readonly path: string;
  /** Which version is shown; empty for the file as it is now. */
  readonly revisionId?: string | undefined;
  /** Of what is shown; without it nobody can tell whether the file has changed since. */
  readonly contentId?: string | undefined;
  /** Opens the file, where it isn't opened like every other. */
  readonly open?: (() => void) | undefined;
  readonly draggable?: boolean;
  /** What the menu belongs to, and what the file is dragged by. */
  readonly children: ReactElement;
}

/** What can be done with a file that a message shows. */
export function MessageFileMenu(props: MessageFileMenuProps) {
  const { repositoryId, path, revisionId = "", contentId, draggable = true, children } = props;
  const { workspaceId, onOpen, onOpenFolder } = use(MessageFilesContext);
  const open = props.open ?? (onOpen && (() => onOpen(path)));
  const cache = useQueryClient();
  const name = shownNameOf(path);
  const repository = { workspaceId, repoId: repositoryId };
  const findSource = async (): Promise<RepositorySource> => {
    const { branchId } = await cache.fetchQuery(projectBranchQuery(repository));
    return { repository, branchId };
  };
  const area = use(FileSelectionContext);
  const isInArea = repositoryId !== "" && area?.repositoryId === repositoryId;
  const isChosen = isInArea && isSelected(area.selection, repositoryId, path);
  const paths = isChosen ? [path, ...[...area.selection.ids].filter((id) => id !== path)] : [path];
  const isSingle = paths.length === 1;
  const count = isSingle ? "" : ` ${paths.length}`;
  const subject = isSingle ? name : `${paths.length} files`;
  const copyable = isSingle ? copyableMediaKind(mimeTypeFromName(name)) : undefined;
  const { intent, changed } = usePrefetchOnIntent(repository, path, contentId);
  const onStack = isSingle
    ? undefined
    : (at: DragPoint): void => {
        area?.setStack({ at, paths });
        // The drag may end outside the page, or after this file has gone from it.
        window.addEventListener("dragend", () => area?.setStack(undefined), { once: true, capture: true });
      };
  const toastId = `download:${repositoryId}:${paths.join()}`;
  const { save } = useSaveFiles({ toastId, startText: (label) => `Downloading ${label}…` });
  // Several files come as one archive: each save of its own would need another press of the person's.
  const download = (): void =>
    save(subject, async (onStart) => {
      const { downloadRevisions, downloadSelection } = await import("~/pages/repositories/downloads.ts");
      const source = await findSource();
      const isSaved = revisionId
        ? await downloadRevisions(
            paths.map((one) => ({ ...source, path: one, revisionId: one === path ? revisionId : "" })),
            subject,
            onStart,
          )
        : await downloadSelection(
            source,
            await cache.fetchQuery({ ...fileQuery(source, paths[0]!), staleTime: 0 }),
            paths,
            onStart,
          );
      toast.close(toastId);
      return isSaved;
    });
  const toggle = (event: MouseEvent): void => {
    if (!isInArea || !(event.shiftKey || event.metaKey || event.ctrlKey)) return;
    event.preventDefault();
    event.stopPropagation();
    area.setSelection((selection) => updateSelection(selection, repositoryId, "toggle", [path]));
  };
  return (
    <ContextMenu>
      <ContextMenuTrigger
        render={children}
        data-file-id={path}
        data-selected={isChosen || undefined}
        onClickCapture={toggle}
        onKeyDown={openContextMenuFromKey}
        {...(draggable && { ...intent, ...fileDragSource(repositoryId, paths, { changed, onStack }) })}
      />
      <MenuPopup aria-label={`Actions for ${subject}`}>
        <MenuCaption title={name}>{isSingle ? name : `${paths.length} selected`}</MenuCaption>
        {isSingle && open && (
          <MenuItem onClick={open}>
            <OpenFileIcon />
            Open
          </MenuItem>
        )}
        {isSingle && onOpenFolder && (
          <MenuItem onClick={() => onOpenFolder(path)}>
            <FolderIcon />
            Show in folder
          </MenuItem>
        )}
        <MenuItem onClick={download}>
          <DownloadIcon />
          Download{count}
        </MenuItem>
        {copyable && (
          <MenuItem onClick={() => void copy(findSource, copyable, path, revisionId)}>
            <CopyIcon />
            {copyable === "image" ? "Copy image" : "Copy video"}
          </MenuItem>
        )}
        <MenuItem
          onClick={() => {
            if (!attachToChat(repositoryId, paths))
              toast.error(`Couldn’t add ${isSingle ? "this file" : "these files"} to the chat`);
          }}
        >
          <AttachIcon />
          Add{count} to chat
        </MenuItem>
      </MenuPopup>
    </ContextMenu>
  );
}

async function copy(
  findSource: () => Promise<RepositorySource>,
  kind: NonNullable<ReturnType<typeof copyableMediaKind>>,
  path: string,
  revisionId: string,
): Promise<void> {
  try {
    await copyMedia(kind, await findSource(), path, revisionId);
  } catch (error) {
    toast.error(errorText(error));
  }
}
