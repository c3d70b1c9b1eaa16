import { SkillDetails } from "./skill-details.tsx";
import { useSkill } from "./use-skill.ts";

interface SkillPageProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  /** Of the skill's folder. */
  readonly path: string;
  /** Opens a file of the skill by its path. */
  readonly onOpenFile: (path: string) => void;
}

/** What a skill does, below its head. */
export function SkillPage({ workspaceId, repositoryId, path, onOpenFile }: SkillPageProps) {
  const skill = useSkill(workspaceId, repositoryId, path);
  return (
    <div className="h-full overflow-y-auto">
      <div className="mx-auto max-w-160 p-6">
        <SkillDetails skill={skill} canEdit={skill.canEdit} onOpenFile={onOpenFile} />
      </div>
    </div>
  );
}
