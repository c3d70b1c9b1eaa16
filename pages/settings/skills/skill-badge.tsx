import { Badge } from "~/pages/ui/badge.tsx";
import { SkillAuthorTag } from "./skill-author-tag.tsx";
import { isSkillUnreadable, type SkillData } from "./use-skill.ts";

/** What is most worth knowing of a skill beside its name. */
export function SkillBadge({ skill }: { readonly skill: SkillData }) {
  const { workspace, source, place, name } = skill;
  if (isSkillUnreadable(skill)) return <Badge tone="warning">Can’t be read</Badge>;
  if (!workspace || !place) return null;
  return <SkillAuthorTag workspace={workspace} source={source} place={place} name={name} />;
}
