import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { useFirstName } from "~/pages/base/people.ts";
import { motionPieceFolder } from "~/pages/base/piece-paths.ts";
import { useRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { useMotionNotes } from "../data/use-motion-notes.ts";
import { useExport } from "./export/use-export.ts";
import { isApplying } from "./note-progress.ts";
import { pieceKeyOf } from "./notes/note-drafts.ts";
import { useNoteProgress } from "./use-note-progress.ts";
import { usePieceFrames } from "./use-piece-frames.ts";
import { usePieceNotes } from "./use-piece-notes.ts";
import { usePiecePlayer } from "./use-piece-player.ts";
import { usePieceSessions } from "./use-piece-sessions.ts";
import { usePieceStage } from "./use-piece-stage.ts";
import { usePieceView } from "./use-piece-view.ts";
import { useLastView } from "./view-memory.ts";

export interface PresentedPiece {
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
}

export type OpenPiece = ReturnType<typeof usePiece>;

/** A motion piece as it is shown and played, with its notes and its videos. */
export function usePiece({ workspaceId, path, title, presented, openAt, onShow }: PresentedPiece) {
  const { revisionId, sessionId } = presented.at(-1)!;
  const key = pieceKeyOf(useRepositoryId(workspaceId), motionPieceFolder(path));
  const asked = { workspaceId, sessionId, path, title };
  const start = useLastView(key);
  const author = useFirstName();
  const file = useMotionNotes(workspaceId, path, revisionId);
  const sessions = usePieceSessions(workspaceId, sessionId);
  const tracked = useNoteProgress(file.document);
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
    draftKey: key,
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
  return {
    key,
    asked,
    start,
    author,
    source: file.source,
    sessions,
    video,
    view,
    frames,
    notes,
    player,
    stage,
  };
}
