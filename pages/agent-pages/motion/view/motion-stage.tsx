import type { Ref } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { countOf } from "~/pages/ui/format.ts";
import { iconSize, PlayIcon } from "~/pages/ui/icons.tsx";
import { LoadingCover } from "./loading-cover.tsx";
import { isFinished } from "./note-progress.ts";
import { PieceStage } from "./piece-stage.tsx";
import { StageChips } from "./stage-chips.tsx";
import { StageMarks } from "./stage-marks.tsx";
import type { MotionPiece } from "./use-motion-piece.ts";
import { useJustAdded } from "./use-note-progress.ts";

interface MotionStageProps {
  readonly piece: MotionPiece;
  readonly stage: Ref<HTMLDivElement>;
  readonly anchor: Ref<HTMLSpanElement>;
  readonly isNarrow: boolean;
}

/** The picture, and all that lies over it. */
export function MotionStage({ piece, stage, anchor, isNarrow }: MotionStageProps) {
  const { frames, editing, player, versions, shownNotes, title } = piece;
  const { isEditing, isDrawing, selected, hovered } = editing;
  const applied = shownNotes.current.filter((note) => isFinished(note) && note.status === "done");
  const justDone = useJustAdded(applied.map(({ id }) => id));
  const { ready } = frames;
  return (
    <PieceStage
      ref={stage}
      workspaceId={piece.workspaceId}
      sessionId={piece.sessionId}
      path={piece.path}
      repositoryOf={piece.repositoryOf}
      frames={frames}
      onSignal={piece.hear}
      followed={versions.followed}
    >
      {(scale) => (
        <>
          {!ready && <LoadingCover title={title} files={frames.loading} />}
          {ready && isEditing && !player.isPlaying && !versions.chosen && (
            <StageMarks
              scale={scale}
              piece={ready}
              notes={piece.notesHere}
              justDone={justDone}
              rects={piece.rects}
              hovered={piece.isPointing ? hovered : undefined}
              selection={selected?.selection}
              anchor={anchor}
              isDrawing={isDrawing}
              onDrawn={(rect) => {
                if (rect) editing.select({ kind: "region", rect, elements: [] }, player.seconds);
                else editing.draw(false);
              }}
              onRegion={(rect) => editing.reshape(rect, [])}
            />
          )}
          {ready && !isEditing && (
            <button
              type="button"
              aria-label={player.isPlaying ? "Pause" : "Play"}
              onClick={piece.toggle}
              className="group/play absolute inset-0 grid place-items-center"
            >
              <span
                className={cn(
                  "grid size-14 place-items-center rounded-full bg-media-scrim text-on-media backdrop-blur-sm transition-[opacity,scale] group-hover/play:scale-105",
                  player.isPlaying && "scale-90 opacity-0",
                )}
              >
                <PlayIcon size={iconSize.lg} className="ms-0.5 fill-current" />
              </span>
            </button>
          )}
          <StageChips frames={frames} status={statusOf(piece)} />
          {piece.isPointing && !selected && (
            <p
              // Shown again whenever pointing begins anew.
              className="pointer-events-none absolute inset-x-2 bottom-3 mx-auto w-fit animate-[fade_1.7s_2_alternate_both] rounded-full bg-media-scrim px-3 py-1.5 text-xs text-on-media"
            >
              {isNarrow
                ? "Tap anything, or an empty spot to pin it"
                : "Point at anything, or an empty spot to pin it"}
            </p>
          )}
        </>
      )}
    </PieceStage>
  );
}

function statusOf({ frames, versions, isWatching, video, editing, shownNotes }: MotionPiece): string {
  const { missing } = frames.loading ?? {};
  if (frames.ready && missing) return missing;
  if (frames.ready && !frames.isReady)
    return versions.chosen ? `Loading v${versions.chosen.number}` : "Loading the newest version";
  if (isWatching && video.frames) return `Exporting · frame ${video.frames.done} of ${video.frames.total}`;
  return !editing.isEditing && shownNotes.applying.length > 0
    ? `Applying ${countOf(shownNotes.applying.length, "note")}`
    : "";
}
