import { type ReactNode, useEffect, useRef } from "react";
import { isSvgPath } from "~/pages/base/media-kinds.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { isInsideSkill } from "~/pages/repositories/skill-paths.ts";
import { Button } from "~/pages/ui/button.tsx";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { PanelBar } from "~/pages/ui/media/panel-bar.tsx";
import { PreviewSourceToggle } from "~/pages/ui/segmented.tsx";
import { AddToChatButton } from "~/pages/viewers/add-to-chat-button.tsx";
import { type FileSide, FileSideButtons } from "../details/file-sides.tsx";
import { DownloadIconButton } from "../preview/download-buttons.tsx";
import { isMarkdownName } from "../preview/preview-kinds.ts";

interface FileTabBarProps {
  readonly label: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly file: FileEntry | undefined;
  readonly source: RepositorySource | undefined;
  /** Nothing while it is edited. */
  readonly asCode: boolean | undefined;
  readonly onAsCode: (asCode: boolean) => void;
  readonly side: FileSide | undefined;
  readonly onSide: (side: FileSide | undefined) => void;
  /** Nothing can be chosen to show while edits wait to be saved. */
  readonly isUnsaved: boolean;
  /** The editor's own controls, or what leads to it. */
  readonly children: ReactNode;
}

/** The head of a file's tab. */
export function FileTabBar(props: FileTabBarProps) {
  const { label, repositoryId, path, file, source, asCode, onAsCode, side, onSide } = props;
  const hasSource = (isMarkdownName(path) && !isInsideSkill(path)) || isSvgPath(path);
  return (
    <PanelBar title={label}>
      {props.children}
      {hasSource && !props.isUnsaved && <PreviewSourceToggle source={asCode} onSource={onAsCode} />}
      <FileSideButtons path={path} side={side} onSide={onSide} />
      <AddToChatButton repositoryId={repositoryId} path={path} disabled={!file} />
      <DownloadIconButton file={file} source={source} />
    </PanelBar>
  );
}

interface EditButtonProps {
  readonly isSaved: boolean;
  /** The person comes from the editor, whose place in the page is gone. */
  readonly takesFocus: boolean;
  readonly onEdit: () => void;
}

export function EditButton({ isSaved, takesFocus, onEdit }: EditButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (takesFocus) takeFreeFocus(button.current);
  }, [takesFocus]);
  return (
    <>
      <output className="text-meta">{isSaved && <span className="animate-fade px-2">Saved</span>}</output>
      <Button ref={button} variant="secondary" size="sm" onClick={onEdit}>
        Edit
      </Button>
    </>
  );
}
