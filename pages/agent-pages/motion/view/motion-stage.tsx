import type { Ref } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { countOf } from "~/pages/ui/format.ts";
import { iconSize, PlayIcon } from "~/pages/ui/icons.tsx";
import type { Export } from "./export/use-export.ts";
import { LoadingCover } from "./loading-cover.tsx";
import { pointAt } from "./open-form.ts";
import { PieceStage } from "./piece-stage.tsx";
import { StageChips } from "./stage-chips.tsx";
import { StageMarks } from "./stage-marks.tsx";
import { useJustAdded } from "./use-note-progress.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
import type { PiecePlayer } from "./use-piece-player.ts";
import type { PieceStageState } from "./use-piece-stage.ts";
import type { ShownView } from "./use-piece-view.ts";

interface MotionStageProps {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly path: string;
  readonly title: string;
  readonly presented: readonly PresentedUi[];
  readonly view: ShownView;
  readonly player: PiecePlayer;
  readonly notes: PieceNotes;
  readonly stage: PieceStageState;
  /** How far the running export is. */
  readonly rendered: Export["frames"];
  /** What fills the screen. */
  readonly screen: Ref<HTMLDivElement>;
  readonly anchor: Ref<HTMLSpanElement>;
  readonly box: Ref<HTMLButtonElement>;
  readonly isNarrow: boolean;
}

/** The picture, and all that lies over it. */
export function MotionStage(props: MotionStageProps) {
  const { workspaceId, sessionId, path, title, presented, view, player, notes, stage } = props;
  const { rendered, screen, anchor, box, isNarrow } = props;
  const { isEditing, pointing, change } = view;
  const { ready, isLost, isPointing, reshape } = stage;
  const applied = notes.current.filter(({ status }) => status === "done");
  const justDone = useJustAdded(applied.map(({ id }) => id));
  return (
    <PieceStage
      ref={screen}
      workspaceId={workspaceId}
      sessionId={sessionId}
      path={path}
      repositoryOf={(revision) =>
        presented.find(({ revisionId }) => revisionId === revision)?.repositoryId ?? ""
      }
      frames={stage}
      isPointing={isPointing}
      onSignal={stage.hear}
      followed={view.followed}
    >
      {(scale) => (
        <>
          {(!ready || isLost) && <LoadingCover title={title} files={stage.loading} />}
          {ready && isEditing && !player.isPlaying && !view.older && (
            <StageMarks
              scale={scale}
              piece={ready}
              notes={stage.notesHere}
              justDone={justDone}
              rects={stage.rects}
              hovered={stage.hovered}
              selection={pointing?.kind === "selection" ? pointing.selection : undefined}
              anchor={anchor}
              box={box}
              isDrawing={pointing?.kind === "box"}
              onDrawn={(rect) => {
                const region = rect && pointAt({ kind: "region", rect, elements: [] }, player.seconds);
                change({ type: "select", pointing: region });
              }}
              onRegion={(rect) => reshape(rect, [])}
            />
          )}
          {ready && !isEditing && !isLost && (
            <button
              type="button"
              aria-label={player.isPlaying ? "Pause" : "Play"}
              onClick={player.toggle}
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
          <StageChips frames={stage} status={statusOf(props, rendered)} />
          {isPointing && !pointing && (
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

function statusOf({ stage, view, notes }: MotionStageProps, rendered: Export["frames"]): string {
  const { missing } = stage.loading ?? {};
  if (stage.ready && missing) return view.older ? "" : missing;
  if (stage.ready && !stage.isReady)
    return view.older ? `Loading v${view.older.number}` : "Loading the newest version";
  if (view.isWatching && rendered) return `Exporting · frame ${rendered.done} of ${rendered.total}`;
  return !view.isEditing && notes.applying.length > 0
    ? `Applying ${countOf(notes.applying.length, "note")}`
    : "";
}
