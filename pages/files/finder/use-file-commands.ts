import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import type { RepositorySource } from "../client/branches.ts";
import { deleteEntry } from "../client/delete-entry.ts";
import { type FileEntry, rawEntryOf } from "../client/file-entry.ts";
import { createFolder } from "../client/folders.ts";
import { isUnder, type Move, moveEntries, planMoveInto } from "../client/moves.ts";
import { joinPath, parentPath } from "../client/path-names.ts";
import { moveUnsavedEdits } from "../client/unsaved-edits.ts";

/** What the person is being asked. */
type FileDialog =
  | { readonly type: "create" }
  | { readonly type: "rename"; readonly file: FileEntry }
  | { readonly type: "move"; readonly paths: readonly string[] }
  | { readonly type: "delete"; readonly files: readonly FileEntry[] };

interface CommandOptions {
  readonly source: RepositorySource | undefined;
  readonly folder: string;
  /** Reads again what has changed. */
  readonly refresh: () => Promise<void>;
  /** Lets the view follow what went elsewhere. */
  readonly onMoved: (moves: readonly Move[]) => void;
  readonly onDeleted: (path: string) => void;
}

/** The commands that change files, one at a time, and the dialogs that ask for them. */
export function useFileCommands({ source, folder, refresh, onMoved, onDeleted }: CommandOptions) {
  const [dialog, setDialog] = useState<FileDialog>();
  const [name, setName] = useState("");
  const [moving, setMoving] = useState<readonly string[]>([]);
  const command = useMutation({
    mutationFn: (step: () => Promise<void>) => step(),
    // The next command needn't wait until everything is read again.
    onSettled: () => void refresh(),
  });
  const open = (next: FileDialog): void => {
    command.reset();
    setName(next.type === "rename" ? next.file.name : "");
    setDialog(next);
  };
  const close = (): void => {
    command.reset();
    setDialog(undefined);
  };
  const run = (step: (source: RepositorySource) => Promise<void>): void => {
    if (!source || command.isPending) return;
    command.mutate(async () => {
      await step(source);
      setDialog(undefined);
    });
  };
  const move = async (from: RepositorySource, moves: readonly Move[]): Promise<void> => {
    if (moves.length === 0) return;
    await moveEntries(from, moves);
    moveUnsavedEdits(from.repository.repoId ?? "", moves);
    onMoved(moves);
  };
  return {
    dialog,
    open,
    close,
    name,
    setName,
    moving,
    busy: command.isPending,
    error: command.error,
    clearError: command.reset,
    submitName: (): void => {
      const given = name.trim();
      if (dialog?.type === "create") run((from) => createFolder(from, folder, given));
      if (dialog?.type !== "rename") return;
      const { path } = dialog.file;
      const to = joinPath(parentPath(path), given);
      run((from) => move(from, to === path ? [] : [{ from: path, to }]));
    },
    moveInto: (paths: readonly string[], target: string): void => {
      run(async (from) => {
        setMoving(paths);
        try {
          await move(from, planMoveInto(paths, target));
        } finally {
          setMoving([]);
        }
      });
    },
    deleteFiles: (): void => {
      if (dialog?.type !== "delete") return;
      run(async (from) => {
        let left = dialog.files;
        for (const file of dialog.files) {
          await deleteEntry(from, file.path, rawEntryOf(file)?.selection?.admissionId);
          left = left.filter(({ path }) => !isUnder(path, file.path));
          setDialog({ type: "delete", files: left.length > 0 ? left : [file] });
          onDeleted(file.path);
        }
      });
    },
  };
}
