import { SkillHeader } from "~/pages/settings/skills/skill-header.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";

/** The head of a skill whose files are on screen. */
export function FolderSkill() {
  const workspaceId = useFinder((finder) => finder.workspaceId);
  const repositoryId = useFinder(({ state }) => state.repositoryId);
  const skill = useFinder(({ query, shown }) => (!query && shown.entry?.skill ? shown.entry : undefined));
  const canManage = useFinder((finder) => skill !== undefined && finder.canManage(skill));
  const now = useFinderNow();
  if (!skill) return null;
  const { path } = skill;
  return (
    <SkillHeader
      workspaceId={workspaceId}
      repositoryId={repositoryId}
      path={path}
      tab="files"
      onTab={(tab) => tab === "details" && now().openTab(skill, repositoryId)}
      actions={
        canManage
          ? {
              onRename: () => now().act("rename", [path]),
              onMove: () => now().act("move", [path]),
              onDelete: () => now().act("delete", [path]),
            }
          : undefined
      }
    />
  );
}
