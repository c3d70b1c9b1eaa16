import type { MotionRender } from "../data/notes-document.ts";
import type { MotionVersion } from "../data/versions.ts";
import type { Moment } from "./place-moment.ts";
import { isMusic, type Selection } from "./selection.ts";

/** A form, and what the person says something about in it. */
export type OpenForm =
  | {
      readonly kind: "selection";
      readonly selection: Selection;
      /** The moment at which it was pointed at. */
      readonly seconds: number;
      /** The id of the note that is written about it: another one has another form, with words of its own. */
      readonly noteId: string;
    }
  | { readonly kind: "moment"; readonly moment: Moment; readonly noteId: string };

/** While a box is drawn, there is no form yet. */
export type Pointing = OpenForm | { readonly kind: "box" };

/** What the person looks at in a piece, and does there. */
export interface PieceView {
  readonly isEditing: boolean;
  /** An older one; absent for the newest, whichever that is by then. */
  readonly version?: number;
  /** A finished export in front of the piece, by its `at`. */
  readonly video?: string;
  /** The running export that the person no longer watches, by its `at`. */
  readonly leftRender?: string;
  readonly pointing?: Pointing;
}

export type ViewChange =
  | { readonly type: "play" | "seek" | "edit" | "done" | "restored" }
  /** From the menu, or from elsewhere; without a version, the newest. */
  | { readonly type: "pick" | "ask"; readonly version: number | undefined }
  /** Without a video, the piece again, as it was left. */
  | { readonly type: "video"; readonly video: string | undefined }
  /** Follows the running export again. */
  | { readonly type: "watch" }
  | { readonly type: "select"; readonly pointing: Pointing | undefined };

/** `running` is the `at` of the export under way: whoever goes elsewhere no longer watches it. */
export function changeView(
  view: PieceView,
  change: ViewChange,
  versions: readonly MotionVersion[],
  running?: string,
): PieceView {
  const { pointing } = view;
  const leaving = { ...view, leftRender: running ?? view.leftRender };
  switch (change.type) {
    case "play": {
      const isHeard = pointing?.kind === "selection" && isMusic(pointing.selection);
      return { ...leaving, pointing: isHeard ? pointing : undefined };
    }
    case "seek":
      if (pointing?.kind === "selection") return { ...leaving, pointing: undefined };
      // Nothing is drawn anew for each move along the track.
      return leaving.leftRender === view.leftRender ? view : leaving;
    case "pick":
    case "ask": {
      const isOlder = versions.slice(0, -1).some(({ number }) => number === change.version);
      return { ...leaving, video: undefined, version: isOlder ? change.version : undefined };
    }
    case "video":
      return { ...leaving, video: change.video };
    case "edit":
      return { ...leaving, isEditing: true, video: undefined, version: undefined };
    case "restored":
      return { ...leaving, video: undefined, version: undefined };
    case "watch":
      return { ...view, leftRender: undefined };
    case "done":
      return { ...view, isEditing: false, pointing: undefined };
    case "select":
      return { ...view, pointing: change.pointing };
    default:
      return change satisfies never;
  }
}

/** An export that is watched shows as it grows, and nothing of that outlasts it. */
export function isWatched(
  { isEditing, video, leftRender }: PieceView,
  render: Pick<MotionRender, "at"> | undefined,
): boolean {
  return render !== undefined && render.at !== leftRender && !isEditing && video === undefined;
}
