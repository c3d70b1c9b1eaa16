/*
 * Shows the head of a skill while the folder on screen is one and there is no query, and nothing
 * otherwise. Switching to the details tab and acting on the skill both go back through the Finder.
 */
import { SkillHeader } from "~/pages/settings/skills/skill-header.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";

/** The head of a skill whose files are on screen. */
export function FolderSkill() {
  const workspaceId = useFinder((finder) => finder.workspaceId);
  const repositoryId = useFinder(({ state }) => state.repositoryId);
  const skill = useFinder(({ query, shown }) => (!query && shown.entry?.skill ? shown.entry : undefined));
  // The right to delete the skill decides whether any action is offered at all.
  const canEdit = useFinder(({ commands }) => skill !== undefined && commands.allows("delete", [skill]));
  const now = useFinderNow();
  // Comes after the hooks, as they must run in the same order on each render.
  if (!skill) return null;
  const { path } = skill;
  return (
    <SkillHeader
      workspaceId={workspaceId}
      repositoryId={repositoryId}
      path={path}
      tab="files"
      onTab={(tab) => tab === "details" && now().openTab(skill, repositoryId)}
      onAction={canEdit ? (action) => now().act(action, [path]) : undefined}
    />
  );
}
