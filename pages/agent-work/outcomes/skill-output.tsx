/*
 * Shows a skill by its name and the first sentence of its description, with a button that puts a
 * mention of it into the current draft. The description is looked up by name in the skill library
 * of the repository, so the card can be drawn before that list has arrived.
 */
import { useQuery } from "@tanstack/react-query";
import { use } from "react";
import { skillMentionText } from "~/pages/base/mentions.ts";
import { skillLibraryQuery } from "~/pages/settings/skills/skill-queries.ts";
import { firstSentence } from "~/pages/settings/skills/skill-texts.ts";
import { appendToDraft } from "~/pages/threads/data/drafts.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { DraftKeyContext } from "~/pages/threads/sending/contexts.ts";
import { Button } from "~/pages/ui/button.tsx";
import { WorkResultReference } from "~/pages/ui/card.tsx";
import { iconSize, SkillIcon } from "~/pages/ui/icons.tsx";

interface SkillOutputProps {
  readonly workspaceId: string;
  /** Empty for the one around. */
  readonly repositoryId: string;
  /** The skill's own. */
  readonly folder: string;
  readonly name: string;
  /**
   * Gets the skill's folder, not a file. Without it the reference is shown disabled.
   */
  readonly onOpen: ((path: string) => void) | undefined;
}

/** A skill that a task wrote, to be tried at once. */
export function SkillOutput({ workspaceId, repositoryId, folder, name, onOpen }: SkillOutputProps) {
  const ownRepositoryId = useRepositoryId(workspaceId);
  // Outside a chat that provides a draft key there is no draft to add to, and the button is left
  // out.
  const draftKey = use(DraftKeyContext);
  const library = skillLibraryQuery(workspaceId, repositoryId || ownRepositoryId);
  // The list may have been read before the task wrote this skill.
  const { data } = useQuery({ ...library, staleTime: 0 });
  // Matches without regard to case, so `Poster` finds `poster`. While the list is loading, or if
  // nothing matches, the fact reads "Skill".
  const skill = data?.skills.find((one) => one.name.toLowerCase() === name.toLowerCase());
  return (
    <div className="flex flex-wrap items-center gap-2">
      <WorkResultReference
        thumb={<SkillIcon size={iconSize.md} />}
        title={name}
        facts={[skill?.description ? firstSentence(skill.description) : "Skill"]}
        body
        disabled={!onOpen}
        onClick={() => onOpen?.(folder)}
      />
      {draftKey && (
        <Button
          variant="secondary"
          size="xs"
          round
          onClick={() => appendToDraft(draftKey, skillMentionText(name))}
        >
          Try skill
        </Button>
      )}
    </div>
  );
}
