import { Chip } from "~/pages/ui/chip.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import type { NoteArea } from "./note-area.ts";
import { type NoteMark, NoteMarks } from "./note-marks.tsx";
import { PinButton } from "./pin-button.tsx";
import { useRectangleDrawing } from "./use-rectangle-drawing.ts";

interface MarkSurfaceProps {
  /** What it lies over, such as "page 3". */
  readonly surface: string;
  readonly marks: readonly NoteMark[];
  /** The number that the next note will have. */
  readonly next: number;
  readonly enabled: boolean;
  /** Says what the marks are on, for as long as there are any. */
  readonly label?: string;
  readonly onStart?: () => void;
  readonly onMark: (area: NoteArea) => void;
  readonly onOpen: (id: string) => void;
}

const middle: NoteArea = { x: 0.5, y: 0.5, width: 0, height: 0 };

/** Lies over a picture, page or frame and takes the spots and boxes of its notes. */
export function MarkSurface(props: MarkSurfaceProps) {
  const { surface, marks, next, enabled, label, onStart, onMark, onOpen } = props;
  const { drawing, listeners } = useRectangleDrawing({ enabled, onStart, onMark });
  const shown = drawing ? [...marks, { area: drawing, n: next }] : marks;
  const isLabelled = label !== undefined && shown.length > 0;
  return (
    <div
      role="presentation"
      className={cn(
        "absolute inset-0 touch-pan-y select-none",
        enabled && "cursor-crosshair",
        isLabelled && "ring-2 ring-accent",
      )}
      {...listeners}
    >
      {isLabelled && (
        <Chip variant="on-media" className="pointer-events-none absolute start-2 top-2">
          {label}
        </Chip>
      )}
      {enabled && (
        <PinButton
          surface={surface}
          onPin={() => {
            onStart?.();
            onMark(middle);
          }}
        />
      )}
      <NoteMarks size="lg" marks={shown} onOpen={onOpen} />
    </div>
  );
}
