import type { NoteArea } from "~/pages/files/viewer-support/note-area.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { type NoteMark, NoteMarks } from "./note-marks.tsx";
import { useRectangleDrawing } from "./use-rectangle-drawing.ts";

interface MarkSurfaceProps {
  readonly marks: readonly NoteMark[];
  /** The number that the next note will have. */
  readonly next: number;
  readonly enabled: boolean;
  readonly onStart?: () => void;
  readonly onMark: (area: NoteArea) => void;
  readonly onOpen: (id: string) => void;
}

/** Lies over a picture, page or frame and takes the spots and boxes of its notes. */
export function MarkSurface({ marks, next, enabled, onStart, onMark, onOpen }: MarkSurfaceProps) {
  const { drawing, listeners } = useRectangleDrawing({ enabled, onStart, onMark });
  return (
    <div
      role="presentation"
      className={cn("absolute inset-0 touch-pan-y select-none", enabled && "cursor-crosshair")}
      {...listeners}
    >
      <NoteMarks size="lg" marks={drawing ? [...marks, { area: drawing, n: next }] : marks} onOpen={onOpen} />
    </div>
  );
}
