import { useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { rawEntryOf } from "~/pages/repositories/file-entry.ts";
import { NameDialog } from "~/pages/repositories/name-dialog.tsx";
import { useSkillNameField } from "~/pages/settings/skills/skill-name-field.ts";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import type { DialogProps } from "~/pages/ui/dialog.tsx";
import { DeleteFilesDialog } from "./delete-files-dialog.tsx";
import type { FileDialog } from "./file-actions.ts";
import { MoveDialog } from "./move-dialog.tsx";
import type { useFileCommands } from "./use-file-commands.ts";

interface CommandDialogsProps {
  readonly source: RepositorySource;
  /** What the place is called. */
  readonly owner: string;
  readonly hidden: boolean;
  readonly commands: ReturnType<typeof useFileCommands>;
  /** Gives the list in which a new folder will show. */
  readonly list?: () => HTMLElement | null;
}

/** Whatever the commands ask the person. */
export function CommandDialogs({ source, owner, hidden, commands, list }: CommandDialogsProps) {
  const { dialog, busy, error, close } = commands;
  const isNaming = dialog?.type === "create" || dialog?.type === "rename";
  // What a dialog says stays while it fades.
  const naming = useClosingValue(isNaming ? dialog : undefined);
  const deleting = useClosingValue(dialog?.type === "delete" ? dialog : undefined);
  const common = { busy, error, onClose: close };
  return (
    <>
      {naming && (
        <NamingDialog
          // By the file itself: what was typed outlasts a new place.
          key={naming.type === "rename" ? (rawEntryOf(naming.file)?.nodeId ?? naming.file.path) : ""}
          workspaceId={source.repository.workspaceId}
          naming={naming}
          hidden={hidden}
          open={isNaming}
          finalFocus={list}
          onSubmit={commands.submitName}
          {...common}
        />
      )}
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

interface NamingDialogProps extends Pick<DialogProps, "finalFocus"> {
  readonly workspaceId: string;
  readonly naming: Extract<FileDialog, { readonly type: "create" | "rename" }>;
  /** Names that begin with a dot show, too. */
  readonly hidden: boolean;
  readonly open: boolean;
  readonly busy: boolean;
  readonly error: unknown;
  readonly onClose: () => void;
  readonly onSubmit: (name: string) => void;
}

function NamingDialog({ workspaceId, naming, hidden, finalFocus, onSubmit, ...dialog }: NamingDialogProps) {
  const file = naming.type === "rename" ? naming.file : undefined;
  const [value, setValue] = useState(file?.name ?? "");
  const field = useSkillNameField(workspaceId, file?.skill ? file.path : undefined, value, setValue);
  const leadsElsewhere = field.name.includes("/");
  return (
    <NameDialog
      {...dialog}
      title={file ? `Rename ${file.name}` : "New folder"}
      // A new folder is the next thing that people do something with, not the menu that it came from.
      finalFocus={file ? undefined : finalFocus}
      value={value}
      onValueChange={field.onValueChange}
      problem={leadsElsewhere ? "A name can’t have “/” in it." : field.problem}
      hint={
        !hidden && field.name.startsWith(".")
          ? "Names that begin with a dot show only with “Hidden files” in the Finder’s options."
          : undefined
      }
      ready={field.ready && !leadsElsewhere}
      onSubmit={() => onSubmit(field.name)}
    />
  );
}
