import { mediaKindOfPath } from "~/pages/base/media-kinds.ts";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { notesKindOf, notesSupportedKindsText, notesUnavailableReason } from "./notable-files.ts";
import { useNotesRendition } from "./use-notes-rendition.ts";

interface NotesTileButtonProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  readonly annotated: boolean;
  readonly disabled: boolean;
  readonly onOpen: () => void;
}

/** Covers the tile of an attached file and opens its notes, or says why it takes none. */
export function NotesTileButton(props: NotesTileButtonProps) {
  const { file, repositoryId, annotated, disabled, onOpen } = props;
  const { name, path, workspaceId, directory } = file;
  const rendition = useNotesRendition(path, { workspaceId, repositoryId });
  if (directory) return null;
  const takesNotes = notesKindOf(name) !== undefined;
  const reason = takesNotes
    ? officeDocKind(name) && notesUnavailableReason(name, rendition)
    : mediaKindOfPath(name) !== "file"
      ? notesSupportedKindsText
      : undefined;
  if (reason)
    return (
      <Tooltip label={reason} side="top">
        <button
          type="button"
          aria-disabled
          aria-label={`Add notes to ${name}. ${reason}.`}
          className="absolute inset-0 cursor-default rounded-xl"
        />
      </Tooltip>
    );
  if (!takesNotes) return null;
  return (
    <button
      type="button"
      aria-label={annotated ? `Edit notes on ${name}` : `Add notes to ${name}`}
      disabled={disabled}
      onClick={onOpen}
      className="absolute inset-0 rounded-xl enabled:cursor-zoom-in"
    />
  );
}
