import { useClosingValue } from "~/pages/ui/closing-value.ts";
import type { RepositorySource } from "../client/branches.ts";
import { DeleteFilesDialog } from "./delete-files-dialog.tsx";
import { MoveDialog } from "./move-dialog.tsx";
import { NameDialog } from "../client/name-dialog.tsx";
import type { useFileCommands } from "./use-file-commands.ts";

interface FinderDialogsProps {
  readonly source: RepositorySource;
  /** What the place is called. */
  readonly owner: string;
  readonly hidden: boolean;
  readonly commands: ReturnType<typeof useFileCommands>;
}

/** Whatever the commands ask the person. */
export function FinderDialogs({ source, owner, hidden, commands }: FinderDialogsProps) {
  const { dialog, busy, error, close } = commands;
  // What a dialog says stays while it fades.
  const naming = useClosingValue(dialog?.type === "create" || dialog?.type === "rename" ? dialog : undefined);
  const deleting = useClosingValue(dialog?.type === "delete" ? dialog : undefined);
  const common = { busy, error, onClose: close };
  return (
    <>
      <NameDialog
        open={dialog?.type === "create" || dialog?.type === "rename"}
        title={naming?.type === "rename" ? `Rename ${naming.file.name}` : "New folder"}
        value={commands.name}
        onValueChange={commands.setName}
        onSubmit={commands.submitName}
        {...common}
      />
      <DeleteFilesDialog
        open={dialog?.type === "delete"}
        source={source}
        items={deleting?.files ?? []}
        onConfirm={commands.deleteFiles}
        {...common}
      />
      {dialog?.type === "move" && (
        <MoveDialog
          source={source}
          owner={owner}
          items={dialog.paths}
          hidden={hidden}
          onMove={(folder) => commands.moveInto(dialog.paths, folder)}
          {...common}
        />
      )}
    </>
  );
}
