import { isRecord } from "~/pages/base/records.ts";

type MotionNoteStatus = "pending" | "queued" | "working" | "done" | "failed" | "removed";

export interface Rect {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** Something in a piece that can be pointed at. */
export interface PieceElement {
  readonly id: string;
  readonly name: string;
  /** The scene that it belongs to. */
  readonly seg: string;
  readonly kind: string;
}

/** Where something new goes. */
export interface MomentPlacement {
  readonly mode: "insert" | "overlay";
  readonly at: number;
  /** In words. */
  readonly where: string;
  /** At the end. */
  readonly past?: boolean;
  /** Within a scene, not between two. */
  readonly exact?: boolean;
}

/** What a note is about. */
export type NoteSubject =
  | { readonly kind: "element"; readonly el: PieceElement }
  | {
      readonly kind: "sound";
      readonly sound: {
        readonly id: string;
        readonly kind: string;
        readonly name: string;
        /** In dB, for the loudness of the music. */
        readonly level?: number;
      };
    }
  | { readonly kind: "region"; readonly rect: Rect; readonly elements: readonly string[] }
  | { readonly kind: "pin"; readonly x: number; readonly y: number }
  | { readonly kind: "moment"; readonly add: MomentPlacement }
  | { readonly kind: "piece" };

/** What a person asks for, in their words. */
export type NoteWish = NoteSubject & {
  /** Seconds into the piece. */
  readonly t: number;
  readonly text: string;
};

export type MotionNote = NoteWish & {
  readonly id: string;
  readonly by: string;
  readonly at: string;
  readonly status: MotionNoteStatus;
  /** The notes that were sent together have one number. */
  readonly batch?: number | undefined;
  readonly sent?: string;
  /** What the agent did. */
  readonly result?: string;
  /** Why it did nothing. */
  readonly reason?: string | undefined;
};

/** An earlier version that became the newest again. */
export interface MotionRestore {
  readonly revision: string;
  readonly at: string;
  readonly by: string;
  readonly from: number;
  readonly v: number;
}

export interface MotionRender {
  readonly v: number;
  readonly revision: string;
  readonly by: string;
  /** Tells one render from the others, too. */
  readonly at: string;
  readonly state: "queued" | "done" | "failed";
  /** The video's. */
  readonly path?: string;
  readonly reason?: string;
}

/** What the person and the agent tell each other about a piece, in the file "motion.json" beside it. */
export interface MotionNotesDocument {
  readonly notes: readonly MotionNote[];
  readonly restores: readonly MotionRestore[];
  readonly renders: readonly MotionRender[];
}

export const emptyMotionNotes: MotionNotesDocument = { notes: [], restores: [], renders: [] };

/** Adds a record to a list that may hold it already. */
export function withRecord<Item extends { readonly at: string; readonly id?: string }>(
  list: readonly Item[],
  record: Item,
): readonly Item[] {
  return list.some(({ at, id }) => at === record.at && id === record.id) ? list : [...list, record];
}

export function notesPathOf(pieceFolder: string): string {
  return `/${pieceFolder}/motion.json`;
}

/** Reads whatever the agent left of the document. What can't be a record of its list is dropped. */
export function parseMotionNotes(text: string): MotionNotesDocument {
  const value = parsed(text);
  return {
    notes: recordsOf(value["notes"], isNote) as unknown as readonly MotionNote[],
    restores: recordsOf(value["restores"], hasMoment) as unknown as readonly MotionRestore[],
    renders: recordsOf(value["renders"], hasMoment) as unknown as readonly MotionRender[],
  };
}

type Loose = Readonly<Record<string, unknown>>;

function parsed(text: string): Loose {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

function recordsOf(value: unknown, fits: (record: Loose) => boolean): readonly Loose[] {
  return Array.isArray(value) ? value.filter((one) => isRecord(one) && fits(one)) : [];
}

/** A note is drawn where its subject says, so one without a subject can't be shown. */
function isNote({ id, kind, text, t, ...subject }: Loose): boolean {
  const isSaid = typeof id === "string" && typeof text === "string" && Number.isFinite(t);
  switch (kind) {
    case "element":
      return isSaid && isRecord(subject["el"]);
    case "sound":
      return isSaid && isRecord(subject["sound"]);
    case "region":
      return isSaid && isRecord(subject["rect"]);
    case "moment":
      return isSaid && isRecord(subject["add"]);
    default:
      return isSaid && (kind === "pin" || kind === "piece");
  }
}

function hasMoment({ at }: Loose): boolean {
  return typeof at === "string";
}
