import { type ReactNode, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon } from "~/pages/ui/icons.tsx";
import { ContextMenu, ContextMenuTrigger, MenuPopup } from "~/pages/ui/menu.tsx";
import { PreviewSourceToggle } from "~/pages/ui/segmented.tsx";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import type { RepositorySource } from "../client/branches.ts";
import type { FileEntry } from "../client/file-entry.ts";
import { FileDetailsPanel } from "../details/file-details-panel.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { DownloadIconButton } from "./download-buttons.tsx";
import { FilePreviewBody } from "./file-preview-body.tsx";
import { isSvgName } from "./preview-kinds.ts";

interface FilePeekDialogProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  readonly onClose: () => void;
  /** What can be done with the file. */
  readonly menu: ReactNode;
}

/** A quick look at a file. The key that opened it closes it again. */
export function FilePeekDialog({ file, source, onClose, menu }: FilePeekDialogProps) {
  const content = useRef<HTMLDivElement>(null);
  const [asCode, setAsCode] = useState(false);
  const [hasInfo, setHasInfo] = useState(false);
  useShortcuts(
    "peek",
    content,
    { "peek.close": { when: ({ repeat }) => !repeat, run: onClose } },
    { layer: true },
  );
  const details = (
    <FileDetailsPanel
      workspaceId={file.workspaceId}
      repositoryId={source.repository.repoId ?? ""}
      path={file.path}
    />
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
          <IconButton
            label={hasInfo ? "Hide info" : "Show info"}
            aria-pressed={hasInfo}
            onClick={() => setHasInfo(!hasInfo)}
          >
            <InfoIcon />
          </IconButton>
          <DownloadIconButton file={file} source={source} />
          <CloseButton shortcut="peek.close" onClick={onClose} />
        </PanelBar>
        <div className={cn(sidePanelRowClass, "flex-1")}>
          <ContextMenu>
            <ContextMenuTrigger className="min-w-0 flex-1">
              <FilePreviewBody file={file} source={source} asCode={asCode} isPeek />
            </ContextMenuTrigger>
            <MenuPopup aria-label={`Actions for ${file.name}`}>{menu}</MenuPopup>
          </ContextMenu>
          <SidePanel
            side={hasInfo ? "info" : undefined}
            label={() => "Details"}
            onClose={() => setHasInfo(false)}
            content={() => details}
          />
        </div>
      </div>
    </Dialog>
  );
}
