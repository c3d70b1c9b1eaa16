import { useQuery } from "@tanstack/react-query";
import { type ReactNode, useRef } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { ContextMenu, ContextMenuTrigger, MenuPopup } from "~/pages/ui/menu.tsx";
import { FileLook } from "./file-look.tsx";

interface FilePeekDialogProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  readonly onClose: () => void;
  /** What can be done with the file. */
  readonly menu: ReactNode;
}

/** A quick look at a file as it is now. The key that opened it closes it again. */
export function FilePeekDialog({ file: listed, source, onClose, menu }: FilePeekDialogProps) {
  const { data: file = listed } = useQuery({ ...fileQuery(source, listed.path), staleTime: Infinity });
  const content = useRef<HTMLDivElement>(null);
  useShortcuts(
    "peek",
    content,
    { "peek.close": { when: ({ repeat }) => !repeat, run: onClose } },
    { layer: true },
  );
  return (
    <Dialog
      open
      onOpenChange={(next) => !next && onClose()}
      title={file.name}
      size="viewer"
      initialFocus={content}
    >
      <div
        ref={content}
        role="group"
        aria-label={file.name}
        tabIndex={-1}
        className="flex min-h-0 flex-1 flex-col outline-none"
      >
        <FileLook
          file={file}
          source={source}
          isPeek
          end={<CloseButton shortcut="peek.close" onClick={onClose} />}
          renderContent={(body) => (
            <ContextMenu>
              <ContextMenuTrigger className="min-w-0 flex-1">{body}</ContextMenuTrigger>
              <MenuPopup aria-label={`Actions for ${file.name}`}>{menu}</MenuPopup>
            </ContextMenu>
          )}
        />
      </div>
    </Dialog>
  );
}
