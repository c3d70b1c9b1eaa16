/*
 * Picks a notes dialog by the kind that the file's name gives and hands it one shared set of
 * inputs. The stored file is looked up by path and its first answer is kept. Decks, documents and
 * sheets get the address and size of their rendition instead, and an image can fall back on the
 * local picture. Notes go in once, at mount, and come back through onDone, which reports a change
 * and hides the dialog; closing itself is left to onClosed.
 */
import { useState } from "react";
import { useLocalPicture } from "~/pages/files/pictures/use-local-picture.ts";
import { isPptxName } from "~/pages/repositories/document-kinds.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { useFileAtPath } from "~/pages/repositories/revisions/use-file-at-path.ts";
import { DeckNotesDialog } from "./deck-notes-dialog.tsx";
import { DocumentNotesDialog } from "./document-notes-dialog.tsx";
import { ImageNotesDialog } from "./image-notes-dialog.tsx";
import { notesKindOf } from "./notable-files.ts";
import type { NoteDraft } from "./note-draft.ts";
import type { NotesDialogInputs } from "./notes-dialog.tsx";
import { PdfNotesDialog } from "./pdf-notes-dialog.tsx";
import { SheetNotesDialog } from "./sheet-notes-dialog.tsx";
import { useNotesRendition } from "./use-notes-rendition.ts";
import { VideoNotesDialog } from "./video/video-notes-dialog.tsx";

interface FileNotesDialogProps {
  readonly file: FileEntry;
  readonly repositoryId: string;
  /** The local picture of a file that came from this computer. */
  readonly picture?: string | undefined;
  readonly annotations: readonly NoteDraft[];
  readonly otherFrames: number;
  readonly onWrite: NotesDialogInputs["onWrite"];
  /** Hears of the notes when they have changed. */
  readonly onAnnotate: (notes: readonly NoteDraft[]) => void;
  readonly onClose: () => void;
  readonly finalFocus: NotesDialogInputs["finalFocus"];
}

const markdownNotesLimit = 1024 * 1024;

/** The notes on an attached file, in the dialog for its kind. */
export function FileNotesDialog(props: FileNotesDialogProps) {
  const { file, repositoryId, picture = "", otherFrames, onWrite, onAnnotate, onClose } = props;
  const { name, path, workspaceId } = file;
  const [isShown, setShown] = useState(true);
  // Fixed at mount, so a new list from the parent doesn't replace what is being edited, and onDone
  // keeps the same array to compare with.
  const [annotations] = useState(props.annotations);
  const { file: latest, reason, retry } = useFileAtPath(workspaceId, repositoryId, path);
  // The first answer stays: notes are about the file as it was then, and with a new address a video would start anew.
  const [stored, setStored] = useState(latest);
  // Setting state while rendering makes React render again at once. It can't loop, because the
  // condition is false as soon as stored is set.
  if (!stored && latest) setStored(latest);
  const rendition = useNotesRendition(path, { workspaceId, repositoryId });
  const local = useLocalPicture(picture);
  // Until the file is found, size is 0 and src is undefined. A reason for failure counts only
  // while there is no stored file, so a later failed lookup doesn't disturb an open dialog.
  const inputs = {
    name,
    path,
    workspaceId,
    repositoryId,
    size: stored?.sizeBytes ?? 0,
    src: stored?.url,
    renew: stored?.renew,
    error: stored ? undefined : reason,
    retry,
    annotations,
    otherFrames,
    onWrite,
    onDone: (notes: readonly NoteDraft[]) => {
      // Compared by identity, so an equal list in a new array counts as a change.
      if (notes !== annotations) onAnnotate(notes);
      setShown(false);
    },
    shown: isShown,
    onClosed: onClose,
    finalFocus: props.finalFocus,
  };
  // Must be spread after inputs, because src and size here replace those of the stored file.
  // Without a rendition they are undefined and 0.
  const rendered = { src: rendition?.renditionUrl, size: Number(rendition?.renditionBytes ?? 0) };
  const kind = notesKindOf(name);
  switch (kind) {
    case "pdf":
      return <PdfNotesDialog {...inputs} />;
    case "image":
      return <ImageNotesDialog {...inputs} src={stored?.url ?? local?.url} />;
    case "deck": {
      const original = stored && isPptxName(name) ? { ...stored, size: BigInt(stored.sizeBytes) } : undefined;
      return <DeckNotesDialog {...inputs} {...rendered} original={original} />;
    }
    case "document":
      return <DocumentNotesDialog {...inputs} {...rendered} contentId="" />;
    case "markdown": {
      // Exactly 1,048,576 bytes still open; one byte more swaps the address for the error and
      // drops retry. An unknown size is 0 and so passes.
      const isTooLarge = inputs.size > markdownNotesLimit;
      return (
        <DocumentNotesDialog
          {...inputs}
          {...(isTooLarge && {
            src: undefined,
            retry: undefined,
            error: "Notes work on Markdown up to 1 MB.",
          })}
          contentId={stored?.contentId ?? ""}
        />
      );
    }
    case "sheet":
      return <SheetNotesDialog {...inputs} {...rendered} />;
    case "video":
      return <VideoNotesDialog {...inputs} />;
    case undefined:
      // Files of no known kind can't be noted on, and their tiles don't open this.
      return null;
    default:
      // Compiles only while each kind has its case above, so a new kind shows up here as a type
      // error.
      return kind satisfies never;
  }
}
