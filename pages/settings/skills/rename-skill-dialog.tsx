/*
 * Renames a skill by moving its folder to a sibling path, then shows its details under the new
 * name. What is typed passes through the shared name field, which shapes it and holds saving back
 * while it is taken or unchecked. Saving runs one mutation: move, refresh the library listing,
 * show the skill, close.
 */
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { isNotFound, WordedError } from "~/pages/api/errors.ts";
import { moveEntries } from "~/pages/repositories/moves.ts";
import { NameDialog } from "~/pages/repositories/name-dialog.tsx";
import { joinPath, parentPath } from "~/pages/repositories/path-names.ts";
import { useSkillNameField } from "./skill-name-field.ts";
import { skillLibraryQuery } from "./skill-queries.ts";
import { useShowSkill } from "./use-show-skill.ts";
import type { SkillData } from "./use-skill.ts";

interface RenameSkillDialogProps {
  readonly skill: SkillData;
  readonly open: boolean;
  readonly onClose: () => void;
}

/** Gives a skill another name, under which its details then show. */
export function RenameSkillDialog({ skill, open, onClose }: RenameSkillDialogProps) {
  const { source, path, name: oldName } = skill;
  const { workspaceId = "", repoId = "" } = source?.repository ?? {};
  const queries = useQueryClient();
  const show = useShowSkill(workspaceId);
  // Undefined until something is typed, so that the field starts with the present name.
  const [typed, setTyped] = useState<string>();
  const value = typed ?? oldName;
  // A closed dialog withholds the path, so the hook skips the check for taken names.
  const field = useSkillNameField(workspaceId, open ? path : undefined, value, setTyped);
  const rename = useMutation({
    async mutationFn(name: string) {
      if (!source) return;
      try {
        // Saving the unchanged name moves nothing, yet still ends as a success and closes the
        // dialog. Otherwise "/Skills/glazing" becomes "/Skills/ash-glaze", for example.
        if (name !== oldName)
          await moveEntries(source, [{ from: path, to: joinPath(parentPath(path), name) }]);
      } catch (error) {
        throw isNotFound(error) ? new WordedError("This skill is no longer here.", { cause: error }) : error;
      } finally {
        // Runs after a failure too, since a skill that wasn't found means that the listing is out
        // of date.
        await queries.invalidateQueries({ queryKey: skillLibraryQuery(workspaceId, repoId).queryKey });
      }
    },
    async onSuccess(_, name) {
      await show((before) => ({ ...before, skill: name }), true);
      close();
    },
  });
  const close = () => {
    onClose();
    setTyped(undefined);
    // Without this the last error would still show when the dialog opens again.
    rename.reset();
  };
  return (
    <NameDialog
      open={open}
      title={`Rename ${oldName}`}
      value={value}
      onValueChange={field.onValueChange}
      busy={rename.isPending}
      error={rename.error}
      problem={field.problem}
      ready={field.ready}
      onClose={close}
      onSubmit={() => rename.mutate(field.name)}
    />
  );
}
