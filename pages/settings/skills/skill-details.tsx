/*
 * Shows the body of a skill's details, or the one reason why there is nothing to show. The states
 * are checked one after another, and each returns early, so their order decides which message
 * wins. A skill that lacks only its instructions gets a button that writes a template for them and
 * then opens the new file.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { errorText } from "~/pages/repositories/errors.ts";
import { resolveNode } from "~/pages/repositories/nodes.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { SkillMarkdown, SkillPrompts } from "./skill-texts-shown.tsx";
import { firstSentence } from "./skill-texts.ts";
import type { SkillData } from "./use-skill.ts";

interface SkillDetailsProps {
  readonly skill: SkillData;
  readonly canEdit: boolean;
  /** Opens a file to edit it, where there is a view for that. */
  readonly onOpenFile?: (path: string) => void;
}

/** What a skill does, an example, and its instructions. */
export function SkillDetails({ skill, canEdit, onOpenFile }: SkillDetailsProps) {
  const { name, instructions, summary, problem } = skill;
  // Failure, loading and gone have to be ruled out first: in each of them the instructions may be
  // absent too, and the skill would wrongly be offered new ones.
  if (skill.failure) return <ErrorNotice variant="banner" {...skill.failure} />;
  if (skill.isLoading)
    return (
      <Skeleton label={`Opening ${name}`}>
        <SkeletonText lines={6} />
      </Skeleton>
    );
  if (skill.isGone) return <p className="text-sm">This skill is no longer here.</p>;
  // Used in two ways: alone when there are no instructions, or above them in place of the
  // description.
  const problemText = problem && (
    <p className="text-sm">
      {problem.message} Chats can’t use this skill yet.
      {canEdit && " Open its SKILL.md to fix it, or ask Zumo to."}
    </p>
  );
  // Comes before the check for missing instructions, so that a skill with a known problem shows
  // that problem and not the button to add a file.
  if (problemText && !instructions) return problemText;
  if (instructions?.pending)
    return (
      <p role="status" className="text-sm">
        This skill’s instructions are still uploading.
      </p>
    );
  // From here on the skill exists and has no known problem, but also no instructions.
  if (!instructions) return <MissingInstructions skill={skill} canEdit={canEdit} onOpenFile={onOpenFile} />;
  return (
    <div className="grid gap-6">
      {problemText ??
        (summary?.description && <p className="text-sm">{firstSentence(summary.description)}</p>)}
      <SkillPrompts name={name} text={skill.prompts} />
      <SkillMarkdown text={instructions.text} />
    </div>
  );
}

/**
 * Makes the handler a required prop that may be undefined, so that the caller can pass its own
 * optional one straight on.
 */
interface MissingInstructionsProps extends Omit<SkillDetailsProps, "onOpenFile"> {
  readonly onOpenFile: SkillDetailsProps["onOpenFile"] | undefined;
}

function MissingInstructions({ skill, canEdit, onOpenFile }: MissingInstructionsProps) {
  const { source, path, name, instructionsPath } = skill;
  const queries = useQueryClient();
  const add = useMutation({
    // The steps run in order, and a failure in the first keeps the second from writing. Either
    // error ends up as text below the button.
    async mutationFn() {
      if (!source) return;
      // A skill that somebody has just deleted doesn't come back as an empty one.
      await resolveNode(source, path);
      // There must still be none, so that nobody's instructions are lost.
      await writeTextFile(source, instructionsPath, skillTemplate(name), "");
    },
    async onSuccess() {
      // Reports the change before the file is opened, as the new file came from here.
      if (source) filesKeeper(queries, source.repository).changed();
      onOpenFile?.(instructionsPath);
    },
  });
  return (
    <div className="grid justify-items-start gap-4 text-sm">
      <p>This skill has no instructions yet, so chats can’t use it.</p>
      {canEdit && (
        <Button variant="secondary" size="sm" pending={add.isPending} onClick={() => add.mutate()}>
          Add instructions
        </Button>
      )}
      {add.error && <ErrorNotice>{errorText(add.error)}</ErrorNotice>}
    </div>
  );
}

/**
 * The front matter has to start at the very first character, so the text begins right after the
 * backtick. For "glazing" the heading becomes "# glazing".
 */
function skillTemplate(name: string): string {
  return `---
description: What this skill does, and when to use it.
version: 1
---

# ${name}

Write the steps Zumo should follow.
`;
}
