import { useEffect, useRef } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { isUnder, movedPath } from "~/pages/repositories/moved-paths.ts";
import { isSkillFolderPath } from "~/pages/repositories/skill-paths.ts";
import { dropUnsavedEdit, unsavedEditKey } from "~/pages/repositories/unsaved-edits.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { useFileCommands } from "../finder/use-file-commands.ts";

interface TabCommandOptions {
  readonly repositoryId: string;
  readonly path: string;
  readonly source: RepositorySource | undefined;
  /** What the place is called. */
  readonly owner: string;
  readonly canEdit: boolean;
  /** Says that the file is no more, when nothing here is left to save. */
  readonly ending: string | undefined;
  /** Shows what was a skill, and is a folder like any other elsewhere. */
  readonly onOpenFolder: (folder: string) => void;
  readonly onGone: () => void;
}

/**
 * The commands for the file of a tab, and for the folders around it. The tab goes along with a file that moves, and
 * ends with one that is gone.
 */
export function useTabCommands(options: TabCommandOptions): ReturnType<typeof useFileCommands> {
  const { repositoryId, path, source, owner, canEdit, ending, onOpenFolder, onGone } = options;
  /** The host may take a moment to act, and must hear of it once. */
  const isEnding = useRef(false);
  const end = (tell: () => void): void => {
    if (!isEnding.current) tell();
    isEnding.current = true;
  };
  const commands = useFileCommands({
    source,
    owner,
    canEdit,
    onChanged(change) {
      if (change.type !== "deleted" || !isUnder(path, change.path)) return;
      dropUnsavedEdit(unsavedEditKey(repositoryId, path));
      end(onGone);
    },
  });
  useFilesMoved((moves, movedIn) => {
    const next = movedIn === repositoryId ? movedPath(path, moves) : undefined;
    // Else the tab goes along by itself.
    if (next === undefined || !isSkillFolderPath(path) || isSkillFolderPath(next)) return;
    onOpenFolder(next);
    end(onGone);
  });
  useEffect(() => {
    if (ending === undefined || commands.busy) return;
    end(() => {
      toast(ending);
      onGone();
    });
  });
  return commands;
}
