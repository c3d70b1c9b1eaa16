import type { ReactNode } from "react";
import type { Annotation } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AnnotationDetail } from "~/pages/agent-work/notes/annotation-detail.tsx";
import { numberedNoteAreas } from "~/pages/agent-work/notes/note-area.ts";
import { NoteContent } from "~/pages/agent-work/notes/note-content.tsx";
import type { NotesPlace } from "~/pages/agent-work/notes/note-image.tsx";
import { NoteMarks } from "~/pages/agent-work/notes/note-marks.tsx";
import { officeDocKind } from "~/pages/repositories/document-kinds.ts";

interface AnnotatedAttachmentProps extends NotesPlace {
  readonly name: string;
  readonly annotations: readonly Annotation[];
  /** The file is seen as a picture, on which its notes can be marked. */
  readonly marked: boolean;
  readonly children: ReactNode;
}

/** A file of a message with what the person noted on it. */
export function AnnotatedAttachment(props: AnnotatedAttachmentProps) {
  const { name, annotations, marked, children, ...place } = props;
  const isPlaced = annotations.some(
    ({ at, span, page, passage, cells }) => at !== undefined || span || page || passage || cells,
  );
  // The picture of a document shows only its first page, so only marks on that page can be drawn.
  const marks = numberedNoteAreas(annotations).filter(({ note }) => !isPlaced || note.page === 1);
  return (
    <div data-marked={(marked && marks.length > 0) || undefined} className="work-file-notes">
      <div className="relative max-w-full *:block *:max-w-full">
        {children}
        {marked && <NoteMarks marks={marks.map(({ area, n }) => ({ id: String(n), area, n }))} />}
      </div>
      <ol aria-label={`Notes on ${name}`} className="grid w-full gap-3 rounded-2xl p-3 shadow-ui-edge">
        {annotations.map((note, index) => (
          <li
            // A message that was sent never changes.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            className="flex gap-2.5"
          >
            <NoteContent
              {...place}
              n={index + 1}
              detail={
                isPlaced && (
                  <AnnotationDetail
                    annotation={note}
                    unit={officeDocKind(name) === "deck" ? "slide" : "page"}
                  />
                )
              }
              text={note.text}
              image={note.imagePath ? { path: note.imagePath } : undefined}
            />
          </li>
        ))}
      </ol>
    </div>
  );
}
