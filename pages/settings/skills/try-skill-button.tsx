/*
 * Offers the one chat action that fits a skill's state: try it, have it mended, or nothing.
 */
import { skillMentionText } from "~/pages/base/mentions.ts";
import { Button, type ButtonProps } from "~/pages/ui/button.tsx";
import { ChatIcon, SkillIcon } from "~/pages/ui/icons.tsx";
import { useDraftInChat } from "./draft-in-chat.ts";
import { isSkillUnreadable, type SkillData } from "./use-skill.ts";

/**
 * The size and class are handed on to whichever button shows.
 */
interface TrySkillButtonProps extends Pick<ButtonProps, "size" | "className"> {
  readonly skill: SkillData;
  readonly canEdit: boolean;
}

/** Begins a message that uses the skill; for one that can't be read, a message that asks to mend it. */
export function TrySkillButton({ skill, canEdit, ...look }: TrySkillButtonProps) {
  const { name, source, place, instructions } = skill;
  // Called ahead of the early returns because hooks must run in the same order on each render,
  // even before the source is known.
  const draftInChat = useDraftInChat(source?.repository.workspaceId ?? "");
  // Null means there is no SKILL.md, so there is nothing to try or mend. While it is undefined,
  // the code goes on.
  if (instructions === null) return null;
  if (isSkillUnreadable(skill))
    return canEdit ? (
      <Button {...look} onClick={() => draftInChat(fixSkillPrompt(name), place)}>
        <SkillIcon />
        Fix with Zumo
      </Button>
    ) : null;
  return (
    <Button {...look} disabled={!source || !place} onClick={() => draftInChat(skillMentionText(name), place)}>
      <ChatIcon />
      Try skill
    </Button>
  );
}

function fixSkillPrompt(name: string): string {
  return `Fix my skill ${name}. Zumo can’t read its SKILL.md. Keep what it says, repair the front matter, and tell me what you changed.`;
}
