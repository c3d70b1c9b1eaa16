import { type ReactNode, useState } from "react";
import { isSvgPath } from "~/pages/base/media-kinds.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { InfoIcon } from "~/pages/ui/icons.tsx";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { PreviewSourceToggle } from "~/pages/ui/segmented.tsx";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import { FileDetailsPanel } from "../details/file-details-panel.tsx";
import { DownloadIconButton } from "./download-buttons.tsx";
import { FilePreviewBody } from "./file-preview-body.tsx";
import type { PreviewProps } from "./preview-props.ts";

interface FileLookProps extends Omit<PreviewProps, "asCode"> {
  /** Stands before the name. */
  readonly lead?: ReactNode;
  /** Stands before what every file offers, and after it. */
  readonly actions?: ReactNode;
  readonly end?: ReactNode;
  /** Goes around the content. */
  readonly renderContent?: (content: ReactNode) => ReactNode;
}

/** A file with its head, and with what is known of it. */
export function FileLook({
  lead,
  actions,
  end,
  renderContent = (content) => content,
  ...preview
}: FileLookProps) {
  const { file, source } = preview;
  const [asCode, setAsCode] = useState(false);
  const [hasInfo, setHasInfo] = useState(false);
  const details = (
    <FileDetailsPanel
      workspaceId={file.workspaceId}
      repositoryId={source.repository.repoId}
      path={file.path}
    />
  );
  return (
    <>
      <PanelBar title={file.name} lead={lead}>
        {actions}
        {isSvgPath(file.name) && <PreviewSourceToggle source={asCode} onSource={setAsCode} />}
        <IconButton
          label={hasInfo ? "Hide info" : "Show info"}
          aria-pressed={hasInfo}
          onClick={() => setHasInfo(!hasInfo)}
        >
          <InfoIcon />
        </IconButton>
        <DownloadIconButton file={file} source={source} />
        {end}
      </PanelBar>
      <div className={cn(sidePanelRowClass, "flex-1")}>
        {renderContent(<FilePreviewBody {...preview} asCode={asCode} />)}
        <SidePanel
          side={hasInfo ? "info" : undefined}
          label={() => "Details"}
          onClose={() => setHasInfo(false)}
          content={() => details}
        />
      </div>
    </>
  );
}
