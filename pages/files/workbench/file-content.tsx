import { type ReactNode, useState } from "react";
import { isPlainFolder } from "~/pages/repositories/file-entry.ts";
import { SkillHeader, type SkillTab } from "~/pages/settings/skills/skill-header.tsx";
import { SkillPage } from "~/pages/settings/skills/skill-page.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { fileAttributes } from "../finder/item-attributes.ts";
import type { useFileCommands } from "../finder/use-file-commands.ts";
import { KitPage } from "../kits/kit-page.tsx";
import { FilePreviewBody } from "../preview/file-preview-body.tsx";
import type { PreviewProps } from "../preview/preview-props.ts";

interface FileContentProps extends PreviewProps {
  /** Shows this folder in the Finder. */
  readonly onOpenFolder: () => void;
  /** Opens another file, of the same place or of what everybody shares. */
  readonly onOpenFile: (path: string, shared: boolean) => void;
  readonly skill: SkillSides;
}

interface SkillSides {
  readonly tab: SkillTab;
  readonly onTab: (tab: SkillTab) => void;
  /** Whether the skill can be changed isn't known yet. */
  readonly isSettling: boolean;
  readonly commands: ReturnType<typeof useFileCommands>;
  /** The folder that the skill is, which adds files from an element of the skill's head. */
  readonly renderFiles: (addTo: Element | null) => ReactNode;
}

/** What a tab shows of a file, or of a folder that is more than one. */
export function FileContent({ onOpenFolder, onOpenFile, skill, ...props }: FileContentProps) {
  const { file, source } = props;
  if (file.skill)
    return <SkillContent {...props} {...skill} onOpenFile={(path) => onOpenFile(path, false)} />;
  if (file.kit)
    return (
      <KitPage
        file={file}
        source={source}
        onOpenFolder={onOpenFolder}
        onOpenKit={onOpenFile}
        renderAsset={(path, content) => (
          <div {...fileAttributes(path)} className="min-w-0 flex-1">
            {content}
          </div>
        )}
      />
    );
  if (isPlainFolder(file)) return <EmptyState title={`No preview for ${file.name}.`} />;
  return <FilePreviewBody {...props} />;
}

interface SkillContentProps extends PreviewProps, SkillSides {
  readonly onOpenFile: (path: string) => void;
}

function SkillContent(props: SkillContentProps) {
  const { file, source, tab, onTab, isSettling, commands, renderFiles, onOpenFile } = props;
  const [addTo, setAddTo] = useState<Element | null>(null);
  const { workspaceId, repoId } = source.repository;
  const skill = { workspaceId, repositoryId: repoId, path: file.path };
  return (
    <div className="flex h-full flex-col">
      <SkillHeader
        {...skill}
        tab={tab}
        onTab={onTab}
        settling={isSettling}
        onAction={commands.allows("delete", [file]) ? (action) => commands.act(action, [file]) : undefined}
      >
        <span ref={setAddTo} className="pb-1" />
      </SkillHeader>
      <div className="min-h-0 flex-1">
        {tab === "files" ? renderFiles(addTo) : <SkillPage {...skill} onOpenFile={onOpenFile} />}
      </div>
    </div>
  );
}
