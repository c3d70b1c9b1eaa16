import { type Ref, type RefObject } from "react";
import type { PieceFacts } from "./piece-signals.ts";
import { placeMoment } from "./place-moment.ts";
import { NoteSlots, PlacementSlot } from "./timeline/note-slots.tsx";
import { Timeline } from "./timeline/timeline.tsx";
import type { MotionPiece } from "./use-motion-piece.ts";

interface MotionTimelineProps {
  readonly piece: MotionPiece;
  readonly facts: PieceFacts;
  readonly scope: RefObject<HTMLElement | null>;
  /** What a form about a moment or a sound stands over. */
  readonly anchor: Ref<HTMLSpanElement>;
}

/** The timeline with the notes on it. */
export function MotionTimeline({ piece, facts, scope, anchor }: MotionTimelineProps) {
  const { player, editing, shownNotes, storyboard } = piece;
  const { moment, selected } = editing;
  const { duration, scenes } = facts;
  const anchoredAt = moment?.seconds ?? (selected?.selection.kind === "sound" ? selected.seconds : undefined);
  return (
    <Timeline
      scope={scope}
      piece={facts}
      player={player}
      storyboard={storyboard}
      sound={undefined}
      lanes={[]}
      onToggle={piece.toggle}
      onSeek={piece.seek}
      onAdd={() => {
        player.pause();
        editing.openMoment(player.clock.at());
      }}
    >
      <NoteSlots notes={shownNotes.current} duration={duration} onOpen={piece.openNote} />
      {moment && <PlacementSlot placement={placeMoment(scenes, duration, moment)} duration={duration} />}
      {anchoredAt !== undefined && (
        <span
          ref={anchor}
          className="pointer-events-none absolute inset-y-0"
          style={{ left: `${(anchoredAt / duration) * 100}%` }}
        />
      )}
    </Timeline>
  );
}
