/*
 * Places marks over the picture from coordinates in the piece's own units, which turn into pixels
 * by `scale` just before they become styles. StageMarks reduces the selection to one rect, which
 * places both its outline and the empty span that `anchor` refers to. NoteMark does the same for
 * each note, finding a rect or a point and passing it on to Outline and Badge. Elements are looked
 * up by id in `rects`, so their marks follow the current layout, while regions and pins carry
 * their own place.
 */
import type { Ref } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import type { Rect } from "../data/notes-document.ts";
import { BoxLayer } from "./box-layer.tsx";
import type { Size } from "./box.ts";
import { isApplying } from "./note-progress.ts";
import { NoteMarker } from "./notes/note-marker.tsx";
import type { PointedElement } from "./piece-signals.ts";
import { RegionBox } from "./region-box.tsx";
import type { Selection } from "./selection.ts";
import type { ShownNote } from "./shown-notes.ts";

interface StageMarksProps {
  readonly scale: number;
  readonly piece: Size;
  /** Those about the moment on show. */
  readonly notes: readonly ShownNote[];
  /** Whose change has just come to be seen. */
  readonly justDone: readonly string[];
  /** Where elements are, by id. */
  readonly rects: ReadonlyMap<string, Rect>;
  readonly hovered: PointedElement | undefined;
  readonly selection: Selection | undefined;
  /** What the open form stands beside. */
  readonly anchor: Ref<HTMLSpanElement>;
  /** The box that the selection is. */
  readonly box: Ref<HTMLButtonElement>;
  readonly isDrawing: boolean;
  readonly onDrawn: (rect: Rect | undefined) => void;
  readonly onRegion: (rect: Rect) => void;
}

/**
 * In the piece's units, not pixels: at a scale of 0.5 the anchor of a pin is 10 pixels wide, while
 * the plus sign keeps its size.
 */
const pinSide = 20;

/** Shows over the picture what notes are about, and what is being pointed at. */
export function StageMarks(props: StageMarksProps) {
  const { scale, piece, notes, justDone, rects, hovered, selection, anchor } = props;
  const { box, isDrawing, onDrawn, onRegion } = props;
  // Undefined for a selected sound or for no selection, and then no anchor span is rendered for a
  // form to stand beside.
  const target = selection && targetRect(selection, rects);
  // Keeps the dashed outline for pointing off the selected element, which already has a solid one.
  const selectedId = selection?.kind === "element" ? selection.el.id : "";
  return (
    <div className="pointer-events-none absolute inset-0 [&>*]:pointer-events-auto">
      {hovered?.rect && hovered.id !== selectedId && (
        <Outline rect={hovered.rect} scale={scale} label={hovered.name} dashed />
      )}
      {notes.map((note) => (
        <NoteMark
          key={note.id}
          note={note}
          scale={scale}
          rects={rects}
          isJustDone={justDone.includes(note.id)}
        />
      ))}
      {target && selection.kind === "element" && <Outline rect={target} scale={scale} />}
      {selection?.kind === "pin" && (
        <span
          style={{ left: selection.x * scale, top: selection.y * scale }}
          className="pointer-events-none! absolute grid size-5 -translate-1/2 place-items-center rounded-full bg-accent/70 text-xs text-white"
        >
          +
        </span>
      )}
      {isDrawing && <BoxLayer scale={scale} piece={piece} onDrawn={onDrawn} />}
      {selection?.kind === "region" && (
        <RegionBox ref={box} rect={selection.rect} scale={scale} piece={piece} onChange={onRegion} />
      )}
      {target && (
        <span ref={anchor} className="pointer-events-none! absolute" style={placed(target, scale)} />
      )}
    </div>
  );
}

interface NoteMarkProps {
  readonly note: ShownNote;
  readonly scale: number;
  readonly rects: StageMarksProps["rects"];
  readonly isJustDone: boolean;
}

function NoteMark({ note, scale, rects, isJustDone }: NoteMarkProps) {
  const isBusy = isApplying(note);
  switch (note.kind) {
    case "element":
    case "region": {
      // A region has its rect in the note; an element has to be found among those known now.
      const rect = note.kind === "region" ? note.rect : rects.get(note.el.id);
      // Without a place there is nothing to mark, so the badge goes as well as the outline.
      if (!rect) return null;
      // A region has no visible edge of its own, so it stays outlined while pending or failed. An
      // element gets an outline only while its note is being applied or has just been done.
      const isOpen = note.kind === "region" && (note.status === "pending" || note.status === "failed");
      return (
        <>
          {(isBusy || isJustDone || isOpen) && (
            <Outline rect={rect} scale={scale} dashed={isOpen} busy={isBusy} done={isJustDone} />
          )}
          <Badge note={note} x={(rect.x + rect.w) * scale} y={rect.y * scale} />
        </>
      );
    }
    case "pin": {
      // Added after scaling, so a finished pin stands equally far up and right at each scale: a
      // pin at 100, 50 with a scale of 0.5 goes from 50, 25 to 72, 3.
      const aside = note.status === "done" ? 22 : 0;
      return <Badge note={note} x={note.x * scale + aside} y={note.y * scale - aside} />;
    }
    case "sound":
    case "moment":
    case "piece":
      return null;
    default:
      // A new kind of note fails the type check here until it has a case above.
      return note satisfies never;
  }
}

/**
 * Takes pixels, already scaled, and centres the marker on that point.
 */
function Badge({ note, x, y }: { readonly note: ShownNote; readonly x: number; readonly y: number }) {
  return (
    <NoteMarker
      note={note}
      style={{ left: x, top: y }}
      className="pointer-events-none! absolute! -translate-1/2 shadow-ui-on-media"
    />
  );
}

interface OutlineProps {
  readonly rect: Rect;
  readonly scale: number;
  readonly label?: string;
  readonly dashed?: boolean;
  readonly busy?: boolean;
  readonly done?: boolean;
}

/** A label would leave the picture above its upper edge. */
const labelRoom = 26;
/**
 * Has to match `border-2`. The label is positioned from inside the border, so minus this width
 * lines it up with the outer edge.
 */
const outlineWidth = 2;

/**
 * The label moves below the box when the box begins less than `labelRoom` pixels down: y 40 at a
 * scale of 0.5 is 20, which is under 26.
 */
function Outline({ rect, scale, label, dashed, busy, done }: OutlineProps) {
  return (
    <span
      style={placed(rect, scale)}
      className={cn(
        "pointer-events-none! absolute! rounded-sm border-2",
        done ? "border-success" : "border-accent",
        dashed && "border-dashed",
        busy && "shimmer",
      )}
    >
      {label && (
        <span
          // What begins left of the picture has its name at the picture's edge.
          style={{ left: Math.max(-outlineWidth, -rect.x * scale) }}
          className={cn(
            "absolute max-w-60 truncate rounded-sm bg-accent px-1.5 text-xs text-white",
            rect.y * scale < labelRoom ? "top-full mt-1" : "bottom-full mb-1",
          )}
        >
          {label}
        </span>
      )}
    </span>
  );
}

function targetRect(selection: Selection, rects: StageMarksProps["rects"]): Rect | undefined {
  switch (selection.kind) {
    case "element":
      // Falls back to the rect kept in the selection, then to an empty one at the top left corner,
      // so a selected element always has an anchor.
      return rects.get(selection.el.id) ?? selection.el.rect ?? { x: 0, y: 0, w: 0, h: 0 };
    case "region":
      return selection.rect;
    case "pin":
      // Centres the square on the pin: one at 100, 50 begins at 90, 40.
      return { x: selection.x - pinSide / 2, y: selection.y - pinSide / 2, w: pinSide, h: pinSide };
    case "sound":
      return undefined;
    default:
      return selection satisfies never;
  }
}

function placed({ x, y, w, h }: Rect, scale: number) {
  return { left: x * scale, top: y * scale, width: w * scale, height: h * scale };
}
