import { cn } from "~/pages/ui/class-names.ts";
import type { NoteArea } from "./note-area.ts";
import { NoteNumberBadge } from "./note-number-badge.tsx";

export interface NoteMark {
  /** Of the note; a mark that is still being drawn has none. */
  readonly id?: string;
  readonly area: NoteArea;
  readonly n: number;
}

interface NoteMarksProps {
  readonly marks: readonly NoteMark[];
  readonly size?: "md" | "lg";
  /** Makes the marks buttons that open their notes. */
  readonly onOpen?: (id: string) => void;
}

/** The numbered spots and boxes of notes, over the surface that they are on. */
export function NoteMarks({ marks, size = "md", onOpen }: NoteMarksProps) {
  return (
    <div aria-hidden={!onOpen} className="pointer-events-none absolute inset-0">
      {marks.map(({ id, area: { x, y, width, height }, n }) => (
        <span key={id ?? "drawing"} data-note-place="">
          {width > 0 && height > 0 && (
            <span
              style={{ left: percent(x), top: percent(y), width: percent(width), height: percent(height) }}
              className={cn(
                "absolute rounded-sm border-accent ring-1 ring-white/60",
                size === "lg" ? "border-3" : "border-2",
              )}
            />
          )}
          <span
            style={{ left: percent(x + width), top: percent(y) }}
            className="absolute -translate-1/2 rounded-full shadow-ui-on-media"
          >
            {onOpen && id ? (
              <NoteMarkButton id={id} n={n} size={size} onOpen={onOpen} />
            ) : (
              <NoteNumberBadge n={n} size={size} />
            )}
          </span>
        </span>
      ))}
    </div>
  );
}

interface NoteMarkButtonProps {
  readonly id: string;
  readonly n: number;
  readonly size?: "md" | "lg";
  readonly onOpen: (id: string) => void;
}

/** A note's number on what it is about. The note opens beside it. */
export function NoteMarkButton({ id, n, size = "lg", onOpen }: NoteMarkButtonProps) {
  return (
    <button
      type="button"
      data-annotation-id={id}
      aria-label={`Note ${n}`}
      onClick={() => onOpen(id)}
      className="pointer-events-auto block cursor-pointer rounded-full"
    >
      <NoteNumberBadge n={n} size={size} />
    </button>
  );
}

/** Finds the mark of a note where it is drawn. */
export function noteMarkSelector(id: string): string {
  return `[data-annotation-id="${id}"]`;
}

/** Where a note's mark is drawn, together with the area that it is about. */
export function placeOfNoteMark(mark: Element): DOMRect {
  const parts = [mark, ...(mark.closest("[data-note-place]")?.children ?? [])];
  const places = parts.map((part) => part.getBoundingClientRect());
  const left = Math.min(...places.map((place) => place.left));
  const top = Math.min(...places.map((place) => place.top));
  const right = Math.max(...places.map((place) => place.right));
  const bottom = Math.max(...places.map((place) => place.bottom));
  return new DOMRect(left, top, right - left, bottom - top);
}

function percent(fraction: number): string {
  return `${fraction * 100}%`;
}
