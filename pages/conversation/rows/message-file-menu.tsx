import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { type ReactElement, use } from "react";
import { attachToChat } from "~/pages/base/attach-to-chat.ts";
import { mimeTypeFromName } from "~/pages/base/mime-types.ts";
import { projectBranchQuery, type RepositorySource } from "~/pages/files/client/branches.ts";
import { downloadFile } from "~/pages/files/client/downloads.ts";
import { errorText } from "~/pages/files/client/errors.ts";
import { baseName } from "~/pages/files/client/path-names.ts";
import { fileQuery } from "~/pages/files/client/queries.ts";
import { fileDragSource } from "~/pages/files/drag/file-drag-source.ts";
import { copyableMediaKind, copyMedia } from "~/pages/files/finder/copy-media.ts";
import { AttachIcon, CopyIcon, DownloadIcon, FolderIcon, OpenFileIcon } from "~/pages/ui/icons.tsx";
import { ContextMenu, ContextMenuTrigger, MenuCaption, MenuItem, MenuPopup } from "~/pages/ui/menu.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { MessageFilesContext } from "./message-files-context.ts";

interface MessageFileMenuProps {
  readonly repositoryId: string;
  /** With a leading slash. */
  readonly path: string;
  /** What the menu belongs to, and what the file is dragged by. */
  readonly children: ReactElement;
}

/** What can be done with a file that a message shows. */
export function MessageFileMenu({ repositoryId, path, children }: MessageFileMenuProps) {
  const { workspaceId, onOpen, onOpenFolder } = use(MessageFilesContext);
  const cache = useQueryClient();
  const name = baseName(path);
  const repository = { workspaceId, repoId: repositoryId };
  const findSource = async (): Promise<RepositorySource> => {
    const { branchId } = await cache.fetchQuery(projectBranchQuery(repository));
    return { repository, branchId };
  };
  const copyable = copyableMediaKind(mimeTypeFromName(name));
  return (
    <ContextMenu>
      <ContextMenuTrigger render={children} {...fileDragSource(repositoryId, [path])} />
      <MenuPopup aria-label={`Actions for ${name}`}>
        <MenuCaption title={name}>{name}</MenuCaption>
        {onOpen && (
          <MenuItem onClick={() => onOpen(path)}>
            <OpenFileIcon />
            Open
          </MenuItem>
        )}
        {onOpenFolder && (
          <MenuItem onClick={() => onOpenFolder(path)}>
            <FolderIcon />
            Show in folder
          </MenuItem>
        )}
        <MenuItem onClick={() => void download(cache, findSource, path)}>
          <DownloadIcon />
          Download
        </MenuItem>
        {copyable && (
          <MenuItem onClick={() => void copy(findSource, copyable, path)}>
            <CopyIcon />
            {copyable === "image" ? "Copy image" : "Copy video"}
          </MenuItem>
        )}
        <MenuItem
          onClick={() => {
            if (!attachToChat(repositoryId, [path])) toast.error("Couldn’t add this file to the chat");
          }}
        >
          <AttachIcon />
          Add to chat
        </MenuItem>
      </MenuPopup>
    </ContextMenu>
  );
}

async function copy(
  findSource: () => Promise<RepositorySource>,
  kind: NonNullable<ReturnType<typeof copyableMediaKind>>,
  path: string,
): Promise<void> {
  try {
    await copyMedia(kind, await findSource(), path);
  } catch (error) {
    toast.error(errorText(error));
  }
}

async function download(
  cache: QueryClient,
  findSource: () => Promise<RepositorySource>,
  path: string,
  notice?: string,
): Promise<void> {
  let id = notice;
  try {
    const source = await findSource();
    const file = await cache.fetchQuery({ ...fileQuery(source, path), staleTime: 0 });
    await downloadFile(source, file, "", () => {
      id = toast(`Downloading ${file.name}…`, { id });
    });
    if (id !== undefined) toast.close(id);
  } catch (error) {
    const shown: string = toast.error(errorText(error), {
      id,
      action: { label: "Try again", onClick: () => download(cache, findSource, path, shown) },
    });
  }
}
