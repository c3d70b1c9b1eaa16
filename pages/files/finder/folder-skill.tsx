import { SkillHeader } from "~/pages/settings/skills/skill-header.tsx";
import { useFinder } from "./finder-context.ts";

/** The head of a skill whose files are on screen. */
export function FolderSkill() {
  const finder = useFinder((whole) => whole);
  const { workspaceId, query, shown, state } = finder;
  const skill = query ? undefined : shown.entry;
  if (!skill?.skill) return null;
  const { path } = skill;
  return (
    <SkillHeader
      workspaceId={workspaceId}
      repositoryId={state.repositoryId}
      path={path}
      tab="files"
      onTab={(tab) => tab === "details" && finder.openTab(skill, state.repositoryId)}
      actions={
        finder.canManage(skill)
          ? {
              onRename: () => finder.act("rename", [path]),
              onMove: () => finder.act("move", [path]),
              onDelete: () => finder.act("delete", [path]),
            }
          : undefined
      }
    />
  );
}
