import { useEffect, useMemo, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { FileDetailsPanel } from "~/pages/files/details/file-details-panel.tsx";
import { InfoRow } from "~/pages/files/client/kinds/info-list.tsx";
import { normalizeWorkspacePath } from "~/pages/files/client/workspace-path.ts";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { formatDuration } from "~/pages/ui/format.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { takeFreeFocus } from "~/pages/ui/take-free-focus.ts";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import type { MediaPlayerHandle } from "~/pages/viewers/players/media-player.tsx";
import { PlayerControls } from "~/pages/viewers/players/player-controls.tsx";
import { defaultBox } from "./box.ts";
import { VideoStage } from "./export/video-stage.tsx";
import { authorText, sinceText } from "./moment-texts.ts";
import { MotionHeader } from "./motion-header.tsx";
import { MotionNotes } from "./motion-notes.tsx";
import { MotionStage } from "./motion-stage.tsx";
import { MotionStatus } from "./motion-status.tsx";
import { MotionTimeline } from "./motion-timeline.tsx";
import { MusicLevelControl } from "./notes/music-level-control.tsx";
import { isMusic } from "./selection.ts";
import { MomentForm } from "./notes/moment-form.tsx";
import { NoteForm } from "./notes/note-form.tsx";
import { storyboardFrames } from "./storyboard-frames.ts";
import { type MotionPiece, type MotionPieceProps, useMotionPiece } from "./use-motion-piece.ts";
import { shownLabel } from "./versions-menu.tsx";

const frameSeconds = 1 / 30;

/** A motion piece: to be watched, and to be changed by notes on whatever is in it. */
export function MotionView(props: MotionPieceProps) {
  const piece = useMotionPiece(props);
  const { player, editing, versions, frames, shownVideo, title, notes, sound, music } = piece;
  const { isEditing, isDrawing, selected, moment } = editing;
  const root = useRef<HTMLDivElement>(null);
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [hasDetails, setDetails] = useState(false);
  const videoPlayer = useRef<MediaPlayerHandle>(null);
  const isFull = useFullscreenElement(stage);
  const isNarrow = useMediaQuery("(max-width: 980px)");

  const box = (byKey: boolean): void => {
    player.pause();
    if (byKey && !isDrawing && frames.ready)
      editing.select({ kind: "region", rect: defaultBox(frames.ready), elements: [] }, player.clock.at());
    else editing.draw(!isDrawing);
  };
  const leave = leavingOf(piece, isFull);
  const step = (_event: KeyboardEvent, combo: string): void =>
    piece.step((combo.includes("Shift") ? 1 : frameSeconds) * (combo.endsWith("Left") ? -1 : 1));
  useShortcuts("motion", root, {
    "motion.play": () => (shownVideo ? videoPlayer.current?.toggle() : piece.toggle()),
    "motion.back": { when: () => !shownVideo, run: step },
    "motion.forward": { when: () => !shownVideo, run: step },
    "motion.mute": { when: () => sound.has || shownVideo !== undefined, run: () => sound.mute() },
    "motion.edit": { when: () => !isEditing && frames.isReady && !isFull && !shownVideo, run: piece.edit },
    "motion.box": { when: () => isEditing && !versions.chosen, run: () => box(false) },
    "motion.done": { when: () => leave !== undefined, run: () => leave?.() },
    "motion.apply": piece.apply,
  });

  const mode = isEditing ? "edit" : "view";
  const lastMode = useRef("");
  useEffect(() => {
    // What was pressed to open, begin or end is gone, and the piece's own keys would be with it.
    if (lastMode.current !== mode) takeFreeFocus(root.current);
    lastMode.current = mode;
  }, [mode]);

  const facts = frames.ready;
  const details = <MotionDetails piece={piece} />;
  return (
    <div
      ref={root}
      role="group"
      aria-label={title}
      data-mode={mode}
      tabIndex={-1}
      className={cn(sidePanelRowClass, "h-full overflow-hidden outline-none")}
    >
      <div className="@container flex min-w-0 flex-1 flex-col">
        <MotionHeader piece={piece} hasDetails={hasDetails} onDetails={setDetails} onBox={box} />
        <div className="flex min-h-0 flex-1 @max-[760px]:flex-col">
          <div className="flex min-h-0 min-w-0 flex-1 flex-col">
            {shownVideo ? (
              <VideoStage
                key={shownVideo.at}
                source={notes.source}
                path={shownVideo.path}
                label={shownLabel(shownVideo)}
                player={videoPlayer}
              />
            ) : (
              <MotionStage piece={piece} stage={setStage} anchor={setAnchor} isNarrow={isNarrow} />
            )}
            {!shownVideo && !isEditing && <MotionControls piece={piece} stage={stage} />}
            {!isEditing && <MotionStatus piece={piece} />}
            {isEditing && facts && (
              <MotionTimeline piece={piece} facts={facts} scope={root} anchor={setAnchor} />
            )}
          </div>
          {isEditing && <MotionNotes piece={piece} isNarrow={isNarrow} />}
        </div>
        {selected && anchor && (
          <NoteForm
            key={selected.id}
            selection={selected.selection}
            seconds={selected.seconds}
            anchor={anchor}
            onSubmit={piece.submitNote}
            onClose={editing.unselect}
          >
            {isMusic(selected.selection) && (
              <MusicLevelControl
                level={music.shown}
                voiced={sound.design?.voice !== undefined}
                onMove={music.move}
                onKeep={(level) => music.keep(level, selected.seconds)}
              />
            )}
          </NoteForm>
        )}
        {moment && facts && anchor && (
          <MomentForm
            moment={moment}
            piece={facts}
            anchor={anchor}
            onChange={editing.setMoment}
            onClose={() => editing.setMoment(undefined)}
            onSubmit={(text, add) => {
              piece.addNote({ kind: "moment", text, t: Math.min(add.at, facts.duration), add });
              editing.setMoment(undefined);
            }}
          />
        )}
      </div>
      <SidePanel
        side={hasDetails && !isEditing ? "details" : undefined}
        label={() => "Details"}
        onClose={() => setDetails(false)}
        content={() => details}
      />
    </div>
  );
}

interface MotionControlsProps {
  readonly piece: MotionPiece;
  readonly stage: HTMLElement | null;
}

function MotionControls({ piece, stage }: MotionControlsProps) {
  const { player, frames, storyboard, sound } = piece;
  const { rate, setRate, clock, isPlaying, hold } = player;
  const stills = useMemo(() => storyboard && storyboardFrames(storyboard), [storyboard]);
  return (
    <PlayerControls
      playhead={clock}
      duration={frames.ready?.duration ?? 0}
      chapters={frames.ready?.scenes}
      isPlaying={isPlaying}
      disabled={!frames.ready}
      onSeek={piece.seek}
      onScrub={hold}
      onToggle={piece.toggle}
      media={null}
      frames={stills}
      speed={{ rate, onRate: setRate }}
      playCommand="motion.play"
      sound={
        sound.has
          ? {
              muted: sound.muted,
              volume: sound.volume,
              onMute: () => sound.mute(),
              onVolume: sound.setVolume,
              command: "motion.mute",
            }
          : undefined
      }
      stage={stage}
    />
  );
}

function MotionDetails({ piece }: { readonly piece: MotionPiece }) {
  const { workspaceId, path, versions, shownVideo, frames, author } = piece;
  const shown = versions.shown;
  return (
    <FileDetailsPanel
      workspaceId={workspaceId}
      repositoryId={useRepositoryId(workspaceId)}
      path={normalizeWorkspacePath(path)}
      kind="Motion"
      extra={
        <>
          {shown && <InfoRow label="Version" value={shownLabel(shownVideo ?? shown)} />}
          {shown?.note && <InfoRow label="Note" value={shown.note} />}
          {shown && (
            <InfoRow
              label="Made"
              value={[authorText(shown.by, author), sinceText(shown.at)].filter(Boolean).join(" · ")}
            />
          )}
          {frames.ready && <InfoRow label="Length" value={formatDuration(frames.ready.duration)} />}
          {frames.ready && <InfoRow label="Scenes" value={frames.ready.scenes.length} />}
        </>
      }
    />
  );
}

/** What Escape leaves first; nothing when the piece itself is all that is left. */
function leavingOf({ editing, video }: MotionPiece, isFull: boolean): (() => void) | undefined {
  const { isDrawing, selected, moment, isEditing } = editing;
  if (isFull) return () => void document.exitFullscreen();
  if (isDrawing) return () => editing.draw(false);
  if (video.isAsking) return () => video.setAsking(false);
  if (selected) return editing.unselect;
  if (moment) return () => editing.setMoment(undefined);
  return isEditing ? editing.end : undefined;
}
