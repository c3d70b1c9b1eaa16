/*
 * Places notes along the timeline by their share of the duration, so the positions follow the
 * width of the parent at any zoom. NoteSlots makes two passes over the notes: first the dashed
 * slots where something new is still to go, then the buttons that open a note. PlacementSlot is
 * exported and needs only a placement and a duration, so it can also show a place that has no
 * note.
 */
import { cn } from "~/pages/ui/class-names.ts";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import type { MomentPlacement } from "../../data/notes-document.ts";
import { isApplying } from "../note-progress.ts";
import { NoteMarker } from "../notes/note-marker.tsx";
import type { ShownNote } from "../shown-notes.ts";

interface NoteSlotsProps {
  readonly notes: readonly ShownNote[];
  readonly duration: number;
  readonly onOpen: (note: ShownNote) => void;
}

/** Markers this close to each other would lie on one another. */
const sharedPart = 60;
const asidePixels = 24;

/** The notes on the timeline, each where it belongs. */
export function NoteSlots({ notes, duration, onOpen }: NoteSlotsProps) {
  // Notes on the whole piece belong to no moment, and a moment that is done loses its marker.
  const marked = notes.filter(
    ({ kind, status }) => kind !== "piece" && !(kind === "moment" && status === "done"),
  );
  // Splits the timeline into 60 equal parts. In a piece of 30 seconds each is half a second, so
  // 10.2 and 10.4 both fall in part 20.
  const partOf = ({ t }: ShownNote): number => Math.floor((t / duration) * sharedPart);
  return (
    <>
      {notes.map(
        (note) =>
          note.kind === "moment" &&
          (note.status === "pending" || isApplying(note)) && (
            <PlacementSlot key={note.id} placement={note.add} duration={duration} busy={isApplying(note)} />
          ),
      )}
      {marked.map((note, index) => {
        // Counts the earlier notes of the same part, in list order; the third one there moves 2 ×
        // 24 = 48 pixels to the right.
        const before = marked.slice(0, index).filter((one) => partOf(one) === partOf(note)).length;
        return (
          <Tooltip key={note.id} label={`${note.number}. ${formatNoteTime(note.t)} · ${note.text}`}>
            <button
              type="button"
              data-own-press=""
              aria-label={`Note ${note.number} at ${formatNoteTime(note.t)}`}
              onClick={() => onOpen(note)}
              style={{ left: `calc(${(note.t / duration) * 100}% + ${before * asidePixels}px)` }}
              className="absolute top-14 z-2 -translate-x-1/2 pointer-coarse:reach-3"
            >
              <NoteMarker note={note} className="shadow-ui-on-media" />
            </button>
          </Tooltip>
        );
      })}
    </>
  );
}

interface PlacementSlotProps {
  readonly placement: MomentPlacement;
  readonly duration: number;
  readonly busy?: boolean;
}

/** Where something new goes: between two scenes, or over one. */
export function PlacementSlot({ placement: { mode, at }, duration, busy = false }: PlacementSlotProps) {
  // A place past the end is held at 100%. An overlay begins at its moment and reaches right, while
  // the other mode is a narrow bar centred on it.
  return (
    <span
      aria-hidden
      style={{ left: `${(Math.min(at, duration) / duration) * 100}%` }}
      className={cn(
        "pointer-events-none absolute! top-6 h-13 rounded-sm border-2 border-dashed border-accent",
        mode === "overlay" ? "w-12 bg-accent/20" : "w-2 -translate-x-1/2 bg-accent",
        busy && "shimmer",
      )}
    />
  );
}
