import type { JsonValue } from "@bufbuild/protobuf";
import { useState } from "react";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { Rect } from "../data/notes-document.ts";
import { useStoryboard } from "../data/storyboard-query.ts";
import { pointAt } from "./open-form.ts";
import { parseElement, parseInside, type PointedElement, withPlace } from "./piece-signals.ts";
import { keptMoment, posterSeconds } from "./scene-moments.ts";
import { isSameRect } from "./selection.ts";
import type { PieceFrames } from "./use-piece-frames.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
import type { PiecePlayer } from "./use-piece-player.ts";
import type { ShownView } from "./use-piece-view.ts";
import { useTellPiece } from "./use-tell-piece.ts";

interface PieceStageOptions {
  readonly path: string;
  readonly source: RepositorySource | undefined;
  readonly frames: PieceFrames;
  readonly view: ShownView;
  readonly player: PiecePlayer;
  readonly notes: PieceNotes;
}

/** Notes this close to a moment are about it. */
const sameMomentSeconds = 0.06;

/** The picture of a piece: what its page is told, and what it tells. */
export function usePieceStage({ path, source, frames, view, player, notes }: PieceStageOptions) {
  const { isPlaying, seconds, preview, isFresh, sound } = player;
  const { isEditing, pointing, older, video, change } = view;
  const { ready, isReady } = frames;
  const [rects, setRects] = useState<ReadonlyMap<string, Rect>>(new Map());
  const [hovered, hover] = useState<PointedElement>();
  const storyboard = useStoryboard(source, path, isReady ? view.shownRevision : "", ready?.duration ?? 0);

  /** The newest version stands still, and notes can be made on it. */
  const canPoint = isEditing && !isPlaying && !older && !video && isReady;
  const isPointing = canPoint && pointing?.kind !== "box";
  if (!isPointing && hovered) hover(undefined);
  const shownSeconds = preview ?? seconds;
  const notesHere = isPlaying
    ? []
    : notes.current.filter(({ t }) => Math.abs(t - shownSeconds) < sameMomentSeconds);
  const selection = pointing?.kind === "selection" ? pointing.selection : undefined;
  const track = isPlaying
    ? []
    : [
        ...(selection?.kind === "element" ? [selection.el.id] : []),
        ...notesHere.flatMap((note) => (note.kind === "element" ? [note.el.id] : [])),
      ];
  useTellPiece({
    frames,
    player,
    seconds: shownSeconds,
    isPointing,
    track,
    box: selection?.kind === "region" ? selection.rect : undefined,
  });

  const hear = (revision: string, method: string, params: Readonly<Record<string, JsonValue>>): void => {
    const piece = frames.load(revision, method, params);
    if (piece) {
      // Its elements may lie elsewhere now.
      setRects(new Map());
      hover(undefined);
      const at = isPlaying ? player.clock.at() : seconds;
      const kept = ready ? keptMoment(ready.scenes, piece.scenes, at) : at;
      if (kept !== at) player.shift(kept);
      if (isFresh && !isPlaying) {
        if (isEditing) player.shift(posterSeconds(piece));
        else player.setPreview(posterSeconds(piece));
      }
      return;
    }
    if (revision !== view.shownRevision) return;
    switch (method) {
      case "motion/hover":
        hover(isPointing ? parseElement(params["el"]) : undefined);
        return;
      case "motion/rect":
        setRects((known) => withPlace(known, track, params));
        return;
      case "motion/inside": {
        const inside = parseInside(params);
        if (inside && selection?.kind === "region" && isSameRect(inside.rect, selection.rect))
          reshape(selection.rect, inside.ids);
        return;
      }
      case "motion/pick": {
        if (!isPointing) return;
        const el = parseElement(params["el"]);
        const { x, y } = params;
        if (el) change({ type: "select", pointing: pointAt({ kind: "element", el }, seconds) });
        else if (typeof x === "number" && typeof y === "number")
          change({ type: "select", pointing: pointAt({ kind: "pin", x, y }, seconds) });
        return;
      }
      case "motion/key":
        // Keys pressed inside the frame reach nobody else.
        if (params["key"] === "m" && !params["meta"] && sound.has && isPlaying && !sound.muted)
          sound.mute(true);
        return;
      default:
    }
  };
  /** Keeps the open form, and with it what was written. */
  const reshape = (rect: Rect, elements: readonly string[]): void => {
    if (pointing?.kind !== "selection") return;
    change({ type: "select", pointing: { ...pointing, selection: { kind: "region", rect, elements } } });
  };
  return {
    ...frames,
    /** The piece before it would pass for the version that was chosen. */
    isLost: older !== undefined && !!frames.loading?.missing,
    canPoint,
    isPointing,
    hovered,
    rects,
    notesHere,
    storyboard,
    hear,
    reshape,
  };
}

export type PieceStageState = ReturnType<typeof usePieceStage>;
