import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { SkillBadge } from "./skill-badge.tsx";
import { SkillPicturePlaceholder } from "./skill-cards.tsx";
import { SkillDetails } from "./skill-details.tsx";
import { skillPlaceLine } from "./skill-places.ts";
import { TrySkillButton } from "./try-skill-button.tsx";
import { useSkill } from "./use-skill.ts";

interface SkillPageProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  /** Of the skill's folder. */
  readonly path: string;
}

/** A skill among the files beside a chat. */
export function SkillPage({ workspaceId, repositoryId, path }: SkillPageProps) {
  const skill = useSkill(workspaceId, repositoryId, path);
  const { name: botName } = useBotIdentity();
  const { name, place, canEdit } = skill;
  return (
    <div className="h-full overflow-y-auto">
      <div className="mx-auto grid max-w-160 gap-6 p-6">
        <header className="flex flex-wrap items-center gap-3">
          <span className="size-12 shrink-0 overflow-hidden rounded-xl">
            <SkillPicturePlaceholder />
          </span>
          <div className="min-w-0 flex-1 basis-40">
            <div className="flex items-center gap-2">
              <h2 title={`/${name}`} className="truncate text-section">
                /{name}
              </h2>
              <SkillBadge skill={skill} />
            </div>
            <p className="text-meta">{skillPlaceLine(place, botName)}</p>
          </div>
          <TrySkillButton skill={skill} canEdit={canEdit} size="sm" className="max-sm:w-full" />
        </header>
        <SkillDetails skill={skill} canEdit={canEdit} />
      </div>
    </div>
  );
}
