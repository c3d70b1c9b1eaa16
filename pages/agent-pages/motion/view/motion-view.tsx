import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useFirstName } from "~/pages/base/people.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useRepositoryId } from "~/pages/conversation/live/data/repository-scope.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { useNarrowLayout } from "~/pages/ui/hooks.ts";
import { takeFreeFocus } from "~/pages/ui/take-free-focus.ts";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { SidePanel, sidePanelRowClass } from "~/pages/viewers/media/side-panel.tsx";
import type { MediaPlayerHandle } from "~/pages/viewers/players/media-player.tsx";
import { useMotionNotes } from "../data/use-motion-notes.ts";
import { defaultBox } from "./box.ts";
import { useExport } from "./export/use-export.ts";
import { VideoStage } from "./export/video-stage.tsx";
import { MotionControls } from "./motion-controls.tsx";
import { MotionDetails } from "./motion-details.tsx";
import { MotionForms } from "./motion-forms.tsx";
import { MotionHeader } from "./motion-header.tsx";
import { MotionNotes } from "./motion-notes.tsx";
import { MotionStage } from "./motion-stage.tsx";
import { MotionStatus } from "./motion-status.tsx";
import { MotionTimeline } from "./motion-timeline.tsx";
import { isApplying } from "./note-progress.ts";
import { pointAt } from "./open-form.ts";
import type { ViewChange } from "./piece-view.ts";
import type { ShownNote } from "./shown-notes.ts";
import { useNoteProgress } from "./use-note-progress.ts";
import { usePieceFrames } from "./use-piece-frames.ts";
import { usePieceNotes } from "./use-piece-notes.ts";
import { usePiecePlayer } from "./use-piece-player.ts";
import { usePieceSessions } from "./use-piece-sessions.ts";
import { usePieceStage } from "./use-piece-stage.ts";
import { usePieceView } from "./use-piece-view.ts";
import { shownLabel } from "./versions-menu.tsx";
import { useLastView, useRememberView } from "./view-memory.ts";

interface MotionViewProps {
  readonly workspaceId: string;
  /** The piece's page. */
  readonly path: string;
  readonly title: string;
  /** Its presented versions, the oldest first; at least one. */
  readonly presented: readonly PresentedUi[];
  /** The revision that somebody asked to see; empty for the newest. */
  readonly openAt: string;
  /** Tells which revision the person chose; empty for the newest. */
  readonly onShow: (revision: string) => void;
  /** It covers the chat. */
  readonly expanded: boolean;
  /** Absent where it covers the chat in any case. */
  readonly onExpand: ((isExpanded: boolean) => void) | undefined;
  readonly onClose: () => void;
}

const frameSeconds = 1 / 30;

/** A motion piece: to be watched, and to be changed by notes on whatever is in it. */
export function MotionView(props: MotionViewProps) {
  const { workspaceId, path, title, presented, openAt, onShow, expanded, onExpand, onClose } = props;
  const { revisionId, sessionId } = presented.at(-1)!;
  // By its files: a Space may have a piece of the same name.
  const pieceKey = `${useRepositoryId(workspaceId)}:${motionPieceFolder(path)}`;
  const asked = { workspaceId, sessionId, path, title };
  const start = useLastView(pieceKey);
  const author = useFirstName();
  const file = useMotionNotes(workspaceId, path, revisionId);
  const sessions = usePieceSessions(workspaceId, sessionId);
  const tracked = useNoteProgress(file.document);
  // Somebody else may have asked the agent for what it does now.
  const refresh = useEffectEvent(file.refresh);
  useEffect(() => {
    if (sessions.isBusy) refresh();
  }, [sessions.isBusy]);

  const video = useExport({ piece: asked, notes: file, sessions, author });
  const view = usePieceView({
    workspaceId,
    path,
    presented,
    file,
    author,
    start,
    render: video.queued,
    isRendering: video.frames !== undefined,
    videos: video.videos,
    isChanging: tracked.isSettling || file.document.notes.some(isApplying),
    openAt,
    onShow,
  });
  const frames = usePieceFrames(view.shownRevision);
  const notes = usePieceNotes({
    draftKey: pieceKey,
    asked,
    file,
    author,
    tracked,
    sessions,
    view,
    ready: frames.ready,
  });
  const player = usePiecePlayer({
    workspaceId,
    path,
    source: file.source,
    revision: revisionId,
    start,
    view,
    ready: frames.ready,
    musicLevel: notes.music.shown,
    renderedFrames: video.frames?.done,
  });
  const stage = usePieceStage({ path, source: file.source, frames, view, player, notes });

  const { isEditing, pointing, shownVideo, change } = view;
  const { ready } = frames;
  const root = useRef<HTMLDivElement>(null);
  const [area, setArea] = useState<HTMLElement | null>(null);
  const [screen, setScreen] = useState<HTMLElement | null>(null);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const boxMark = useRef<HTMLButtonElement>(null);
  const timelineHead = useRef<HTMLDivElement>(null);
  const videoPlayer = useRef<MediaPlayerHandle>(null);
  const [hasDetails, setDetails] = useState(false);
  const [isDrawerOpen, setDrawerOpen] = useState(start.isDrawerOpen);
  const isFull = useFullscreenElement(screen);
  const isNarrow = useNarrowLayout();
  const { seconds, isFresh, isPlaying, clock } = player;
  const left = { isEditing, seconds, isFresh, pointing, isDrawerOpen };
  const forget = useRememberView(pieceKey, left, isPlaying ? clock : undefined);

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
      change({ type: "select", pointing: pointAt(region, clock.at()) });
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
    else {
      forget();
      onClose();
    }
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

  const mode = isEditing ? "edit" : "view";
  const lastMode = useRef("");
  useEffect(() => {
    // The button that changed the mode is gone, and the focus with it. Without it, the keys of the piece wouldn't work.
    if (lastMode.current !== mode) takeFreeFocus(root.current);
    lastMode.current = mode;
  }, [mode]);

  const details = <MotionDetails {...asked} view={view} ready={ready} author={author} />;
  return (
    <div
      ref={root}
      role="group"
      aria-label={title}
      data-mode={mode}
      tabIndex={-1}
      className={cn(sidePanelRowClass, "h-full overflow-hidden outline-none")}
    >
      <div ref={setArea} className="@container flex min-w-0 flex-1 flex-col">
        <MotionHeader
          title={title}
          view={view}
          video={video}
          frames={frames}
          source={file.source}
          author={author}
          hasDetails={hasDetails}
          onDetails={setDetails}
          onBox={box}
          onEdit={edit}
          onShow={show}
        />
        <div className={cn("flex min-h-0 flex-1 @max-[760px]:flex-col", isNarrow && "flex-col")}>
          <div className="flex min-h-0 min-w-0 flex-1 flex-col">
            <div className="relative flex min-h-44 flex-1 flex-col">
              {/* Under a video, the piece stays as it was left. */}
              <div inert={shownVideo !== undefined} className="flex min-h-0 flex-1 flex-col">
                <MotionStage
                  {...asked}
                  presented={presented}
                  view={view}
                  player={player}
                  notes={notes}
                  stage={stage}
                  rendered={video.frames}
                  screen={setScreen}
                  anchor={setAnchor}
                  box={boxMark}
                  isNarrow={isNarrow}
                />
                {!isEditing && !shownVideo && (
                  <MotionControls player={player} stage={stage} screen={screen} />
                )}
              </div>
              {shownVideo && (
                <VideoStage
                  key={shownVideo.at}
                  source={file.source}
                  path={shownVideo.path}
                  label={shownLabel(shownVideo)}
                  player={videoPlayer}
                />
              )}
            </div>
            {!isEditing && (
              <MotionStatus
                view={view}
                video={video}
                notes={notes}
                sessions={sessions}
                frames={frames}
                onEdit={edit}
                onShow={show}
              />
            )}
            {isEditing && ready && (
              <MotionTimeline
                view={view}
                player={player}
                notes={notes}
                onOpenNote={openNote}
                ready={ready}
                storyboard={stage.storyboard}
                scope={root}
                head={timelineHead}
                anchor={setAnchor}
              />
            )}
          </div>
          {isEditing && (
            <MotionNotes
              notes={notes}
              player={player}
              onOpenNote={openNote}
              needsPerson={sessions.needsPerson}
              isRestoring={view.restore.isPending}
              onApply={apply}
              isNarrow={isNarrow}
              isOpen={isDrawerOpen}
              onOpen={setDrawerOpen}
            />
          )}
        </div>
        <MotionForms
          view={view}
          notes={notes}
          ready={ready}
          place={{ anchor, view: area, screen, isNarrow }}
          canPoint={stage.canPoint}
          box={boxMark}
          playing={timelineHead}
        />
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
