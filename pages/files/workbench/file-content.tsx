import { SkillPage } from "~/pages/settings/skills/skill-page.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { isPlainFolder } from "../client/file-entry.ts";
import { SkillSides } from "../client/kinds/skill-sides.tsx";
import { KitPage } from "../kits/kit-page.tsx";
import { FilePreviewBody } from "../preview/file-preview-body.tsx";
import type { PreviewProps } from "../preview/preview-props.ts";

interface FileContentProps extends PreviewProps {
  /** Shows this folder in the Finder. */
  readonly onOpenFolder: () => void;
  /** Opens another file, of the same place or of what everybody shares. */
  readonly onOpenFile: (path: string, shared: boolean) => void;
}

/** What a tab shows of a file, or of a folder that is more than one. */
export function FileContent({ onOpenFolder, onOpenFile, ...props }: FileContentProps) {
  const { file, source } = props;
  const { workspaceId = "", repoId = "" } = source.repository;
  if (file.skill)
    return (
      <div className="flex h-full flex-col">
        <SkillSides side="details" onChange={onOpenFolder} />
        <div className="min-h-0 flex-1">
          <SkillPage workspaceId={workspaceId} repositoryId={repoId} path={file.path} />
        </div>
      </div>
    );
  if (file.kit)
    return <KitPage file={file} source={source} onOpenFolder={onOpenFolder} onOpenKit={onOpenFile} />;
  if (isPlainFolder(file)) return <EmptyState title={`No preview for ${file.name}.`} />;
  return <FilePreviewBody {...props} />;
}
