import { SkillPage } from "~/pages/settings/skills/skill-page.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { isPlainFolder } from "../client/file-entry.ts";
import { FilePreviewBody } from "../preview/file-preview-body.tsx";
import type { PreviewProps } from "../preview/preview-props.ts";

/** What a tab shows of a file, or of a folder that is more than one. */
export function FileContent(props: PreviewProps) {
  const { file, source } = props;
  const { workspaceId = "", repoId = "" } = source.repository;
  if (file.skill) return <SkillPage workspaceId={workspaceId} repositoryId={repoId} path={file.path} />;
  if (isPlainFolder(file)) return <EmptyState title={`No preview for ${file.name}.`} />;
  return <FilePreviewBody {...props} />;
}
