import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { useLatest } from "~/pages/base/use-latest.ts";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { type FileEntry, rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { createFolder } from "~/pages/repositories/folders.ts";
import { kitDisplayName } from "~/pages/repositories/kinds/kit-paths.ts";
import { isUnder, type Move, movedEntry, movedPath } from "~/pages/repositories/moved-paths.ts";
import { moveEntries, planMoveInto } from "~/pages/repositories/moves.ts";
import { joinPath, parentPath, shownNameOf } from "~/pages/repositories/path-names.ts";
import { knownFileEntries } from "~/pages/repositories/queries.ts";
import { filesKeeper } from "~/pages/repositories/sync/files-keeper.ts";
import { mayBeDone } from "~/pages/repositories/unanswered.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { useLateFailure } from "~/pages/ui/use-late-failure.ts";
import { type FileDialog, questionFor } from "./file-actions.ts";

type FileCommand =
  | { readonly type: "create"; readonly folder: string; readonly name: string }
  | { readonly type: "rename" | "move"; readonly moves: readonly Move[] }
  | { readonly type: "delete"; readonly files: readonly FileEntry[] };

/** What a command has changed. */
export type FileChange =
  | { readonly type: "created"; readonly path: string }
  | { readonly type: "renamed" | "moved"; readonly moves: readonly Move[] }
  | { readonly type: "deleted"; readonly path: string };

interface CommandOptions {
  readonly source: RepositorySource | undefined;
  /** What the place is called. */
  readonly owner: string;
  /** The person may change its files. */
  readonly canEdit: boolean;
  /** Shows how they go, and may be hidden. */
  readonly view?: RefObject<Element | null>;
  /** Lets the view follow. */
  readonly onChanged: (change: FileChange) => void;
}

const failureTexts = {
  create: "The folder wasn’t created",
  rename: "The new name wasn’t saved",
  move: "Nothing was moved",
  delete: "Not everything was deleted",
} as const;
const doubtTexts = {
  create: "It isn’t known yet whether the folder was created",
  rename: "It isn’t known yet whether the new name was saved",
  move: "It isn’t known yet whether everything was moved",
  delete: "It isn’t known yet whether everything was deleted",
} as const;

/** The commands that change files, one at a time, and the dialogs that ask for them. */
export function useFileCommands({ source, owner, canEdit, view, onChanged }: CommandOptions) {
  const cache = useQueryClient();
  const [dialog, setDialog] = useState<FileDialog>();
  // By the time that a command is done, the view may have been drawn anew: the newest one has to hear of it.
  const changed = useLatest(onChanged);
  const tellLate = useLateFailure(view);
  const command = useMutation({
    mutationFn: async (next: FileCommand): Promise<void> => {
      if (!source) return;
      const keeper = filesKeeper(cache, source.repository);
      switch (next.type) {
        case "create":
          await createFolder(source, next.folder, next.name);
          keeper.changed();
          changed.current({ type: "created", path: joinPath(next.folder, next.name) });
          return;
        case "rename":
        case "move":
          if (next.moves.length === 0) return;
          await moveEntries(source, next.moves);
          changed.current({ type: next.type === "rename" ? "renamed" : "moved", moves: next.moves });
          keeper.changed(next.moves);
          return;
        case "delete":
          for (const [index, file] of next.files.entries()) {
            await deleteEntry(source, file.path, rawEntryOf(file));
            changed.current({ type: "deleted", path: file.path });
            keeper.changed([{ from: file.path }]);
            // What is left to delete shows while the rest goes, and can be tried again.
            const left = next.files.slice(index + 1).filter(({ path }) => !isUnder(path, file.path));
            if (left.length > 0) setDialog({ type: "delete", files: left });
          }
          return;
        default:
          next satisfies never;
      }
    },
    onSuccess: (_, done) => {
      setDialog(undefined);
      const text = doneText(done, owner);
      if (text) toast(text);
    },
    onError: (error, { type }) => tellLate((mayBeDone(error) ? doubtTexts : failureTexts)[type], error),
  });
  const run = (next: FileCommand): void => {
    if (source && !command.isPending) command.mutate(next);
  };
  // What the person was asked about stays the same, wherever a colleague puts it meanwhile.
  useFilesMoved((moves, movedIn) => {
    const isOther = movedIn === source?.repository.repoId && !command.isPending;
    if (isOther) setDialog((now) => now && followFiles(now, moves));
  });
  const ask = (next: FileDialog): void => {
    command.reset();
    setDialog(next);
  };
  const question = (...asked: Parameters<typeof questionFor>) =>
    canEdit ? questionFor(...asked) : undefined;
  const running = command.isPending ? command.variables : undefined;
  const moving = running?.type === "move" ? running.moves : [];
  return {
    dialog,
    /** The paths of what is on its way into another folder. */
    moving: moving.map(({ from }) => from),
    busy: command.isPending,
    error: command.error,
    clearError: command.reset,
    ask,
    allows: (...asked: Parameters<typeof questionFor>): boolean => question(...asked) !== undefined,
    /** Asks the person about an action, where it can be done. */
    act: (...asked: Parameters<typeof questionFor>): void => {
      const next = question(...asked);
      if (next) ask(next);
    },
    close: (): void => {
      command.reset();
      setDialog(undefined);
    },
    /** Gives what was asked about the name. */
    submitName: (name: string): void => {
      if (dialog?.type === "create") run({ type: "create", folder: dialog.folder, name });
      if (dialog?.type !== "rename") return;
      const { path } = dialog.file;
      const to = joinPath(parentPath(path), name);
      const nodeId = rawEntryOf(dialog.file)?.nodeId;
      run({ type: "rename", moves: to === path ? [] : [{ from: path, to, nodeId }] });
    },
    moveInto: (paths: readonly string[], folder: string): void => {
      if (!source) return;
      const entryAt = knownFileEntries(cache, source.repository);
      const moves = planMoveInto(paths, folder).map((move) => ({
        ...move,
        nodeId: rawEntryOf(entryAt(move.from))?.nodeId,
      }));
      run({ type: "move", moves });
    },
    deleteFiles: (): void => {
      if (dialog?.type === "delete") run(dialog);
    },
  };
}

/** Confirms what has left the screen. Whatever else is done shows by itself. */
function doneText(command: FileCommand, owner: string): string {
  const nameOf = (path: string): string => kitDisplayName(shownNameOf(path));
  const textOf = ([first, ...others]: readonly string[]): string =>
    others.length > 0 ? `${others.length + 1} items` : nameOf(first ?? "");
  if (command.type === "delete") return `Deleted ${textOf(command.files.map(({ path }) => path))}`;
  if (command.type !== "move" || !command.moves[0]) return "";
  const folder = nameOf(parentPath(command.moves[0].to)) || owner;
  return `Moved ${textOf(command.moves.map(({ from }) => from))} to ${folder}`;
}

function followFiles(dialog: FileDialog, moves: readonly Move[]): FileDialog {
  const follow = (path: string): string => movedPath(path, moves) ?? path;
  switch (dialog.type) {
    case "create":
      return { ...dialog, folder: follow(dialog.folder) };
    case "rename":
      return { ...dialog, file: movedEntry(dialog.file, moves) };
    case "move":
      return { ...dialog, paths: dialog.paths.map(follow) };
    case "delete":
      return { ...dialog, files: dialog.files.map((file) => movedEntry(file, moves)) };
    default:
      return dialog satisfies never;
  }
}
