import type { RefObject } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { MediaPlayerHandle } from "~/pages/viewers/players/media-player.tsx";
import { defaultBox } from "./box.ts";
import { pointAt } from "./open-form.ts";
import type { ViewChange } from "./piece-view.ts";
import type { ShownNote } from "./shown-notes.ts";
import type { OpenPiece } from "./use-piece.ts";

interface PieceScreen {
  /** Where its keys work. */
  readonly root: RefObject<HTMLElement | null>;
  /** Plays the video that is shown in place of the piece. */
  readonly videoPlayer: RefObject<MediaPlayerHandle | null>;
  /** The piece fills the screen. */
  readonly isFull: boolean;
  /** It covers the chat. */
  readonly expanded: boolean;
  /** Absent where it covers the chat in any case. */
  readonly onExpand: ((isExpanded: boolean) => void) | undefined;
  readonly onClose: () => void;
}

const frameSeconds = 1 / 30;

/** What people do with a piece as a whole, by its buttons and its keys. */
export function usePieceActions({ video, view, frames, notes, player }: OpenPiece, screen: PieceScreen) {
  const { root, videoPlayer, isFull, expanded, onExpand, onClose } = screen;
  const { isEditing, pointing, shownVideo, change } = view;
  const { ready } = frames;

  const edit = (): void => {
    player.pause();
    if (player.preview !== undefined) player.seek(player.preview);
    change({ type: "edit" });
  };
  const show = (step: ViewChange): void => {
    player.pause();
    change(step);
  };
  const openNote = ({ id, t }: ShownNote): void => {
    notes.open(id);
    player.pause();
    player.seek(t);
  };
  const apply = (): void => {
    if (notes.pending.length === 0 || notes.apply.isPending || view.restore.isPending) return;
    player.pause();
    notes.apply.mutate();
  };
  const box = (byKey: boolean): void => {
    player.pause();
    if (pointing?.kind === "box") change({ type: "select", pointing: undefined });
    else if (byKey && ready) {
      const region = { kind: "region", rect: defaultBox(ready), elements: [] } as const;
      change({ type: "select", pointing: pointAt(region, player.clock.at()) });
    } else change({ type: "select", pointing: { kind: "box" } });
  };
  /** Escape leaves one thing after the other, and the piece itself last. */
  const leave = (): void => {
    if (document.fullscreenElement) void document.exitFullscreen();
    else if (pointing?.kind === "box") change({ type: "select", pointing: undefined });
    else if (video.isAsking) video.setAsking(false);
    else if (pointing) change({ type: "select", pointing: undefined });
    else if (isEditing) change({ type: "done" });
    else if (expanded && onExpand) onExpand(false);
    else onClose();
  };
  const step = (_event: KeyboardEvent, combo: string): void =>
    player.step((combo.includes("Shift") ? 1 : frameSeconds) * (combo.endsWith("Left") ? -1 : 1));
  useShortcuts("motion", root, {
    "motion.play": () => (shownVideo ? videoPlayer.current?.toggle() : player.toggle()),
    "motion.back": { when: () => !shownVideo, run: step },
    "motion.forward": { when: () => !shownVideo, run: step },
    "motion.mute": { when: () => player.sound.has || !!shownVideo, run: () => player.sound.mute() },
    "motion.edit": { when: () => !isEditing && frames.isReady && !isFull && !shownVideo, run: edit },
    "motion.box": { when: () => isEditing && !view.older, run: () => box(false) },
    "motion.done": leave,
    "motion.apply": apply,
  });
  useShortcuts("viewer", root, {
    "viewer.expand": { when: () => onExpand !== undefined, run: () => onExpand?.(!expanded) },
  });
  return { edit, show, openNote, apply, box };
}
