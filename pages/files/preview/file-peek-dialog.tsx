import { useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { PreviewSourceToggle } from "~/pages/ui/segmented.tsx";
import type { RepositorySource } from "../client/branches.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { PanelBar } from "../media-pieces/panel-bar.tsx";
import { DownloadIconButton } from "./download-buttons.tsx";
import { FilePreviewBody } from "./file-preview-body.tsx";
import { isSvgName } from "./preview-kinds.ts";

interface FilePeekDialogProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  readonly onClose: () => void;
}

/** A quick look at a file. The key that opened it closes it again. */
export function FilePeekDialog({ file, source, onClose }: FilePeekDialogProps) {
  const content = useRef<HTMLDivElement>(null);
  const [asCode, setAsCode] = useState(false);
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
      <div ref={content} tabIndex={-1} className="flex min-h-0 flex-1 flex-col outline-none">
        <PanelBar title={file.name}>
          {isSvgName(file.name) && <PreviewSourceToggle source={asCode} onSource={setAsCode} />}
          <DownloadIconButton file={file} source={source} />
          <CloseButton shortcut="peek.close" onClick={onClose} />
        </PanelBar>
        <div className="min-h-0 flex-1">
          <FilePreviewBody file={file} source={source} asCode={asCode} isPeek />
        </div>
      </div>
    </Dialog>
  );
}
