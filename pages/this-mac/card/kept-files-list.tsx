/*
 * Lists the files of a drive that couldn't upload, each with a removal that has to be confirmed.
 * The total in `kept` may be larger than the number of `keptFiles` that came with it, so a closing
 * line counts the rest. A row holds only the state of its own dialog; the caller knows which
 * removals are running and gets the file's key once one is confirmed.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useState } from "react";
import type { LocalDrive, LocalDriveKeptFile } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { formatSizeDecimal } from "~/pages/repositories/kinds/size.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { formatShortDate } from "~/pages/ui/format.ts";
import { joinFacts } from "../computer-texts.ts";
import { fileCountText, splitFilePath } from "../mac-texts.ts";
import { MacChecklistItem } from "./mac-checklist-item.tsx";

interface KeptFilesListProps {
  readonly drive: LocalDrive;
  readonly removing: (key: string) => boolean;
  readonly onRemove: (key: string) => void;
}

/** Files that never reached the service. */
export function KeptFilesList({ drive: { kept, keptFiles }, removing, onRemove }: KeptFilesListProps) {
  // `kept` is a bigint, so the length is converted first; subtracting a plain number from it would
  // throw. With 12n kept and 10 files listed, `more` is 2n. At zero the closing line is left out.
  const more = kept - BigInt(keptFiles.length);
  return (
    <>
      <MacChecklistItem mark="todo">
        {fileCountText(kept)} couldn’t upload, so this Mac keeps {kept === 1n ? "it" : "them"}.
      </MacChecklistItem>
      {keptFiles.map((file) => (
        <KeptFile
          key={file.key}
          file={file}
          isRemoving={removing(file.key)}
          onRemove={() => onRemove(file.key)}
        />
      ))}
      {more > 0n && (
        <MacChecklistItem inset>
          And {`${more}`} more {more === 1n ? "file" : "files"}.
        </MacChecklistItem>
      )}
    </>
  );
}

interface KeptFileProps {
  readonly file: LocalDriveKeptFile;
  readonly isRemoving: boolean;
  readonly onRemove: () => void;
}

function KeptFile({ file: { path, size, keptAt }, isRemoving, onRemove }: KeptFileProps) {
  const [isAsking, setAsking] = useState(false);
  const { name, folder } = splitFilePath(path);
  return (
    <MacChecklistItem
      inset
      action={
        <Button variant="secondary" size="sm" pending={isRemoving} onClick={() => setAsking(true)}>
          Remove
        </Button>
      }
    >
      {name}
      <p className="text-meta">
        {joinFacts(folder, formatSizeDecimal(size), keptAt && formatShortDate(timestampDate(keptAt)))}
      </p>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title={`Remove ${name}?`}
        description="It isn’t on Zumo, so it can’t be recovered."
        action="Remove"
        onConfirm={() => {
          // Closes the dialog before asking for the removal, whose progress then shows on the
          // row's own button.
          setAsking(false);
          onRemove();
        }}
      />
    </MacChecklistItem>
  );
}
