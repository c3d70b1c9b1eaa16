/*
 * Shows the video with two layers over it: the subtitles of current notes and the surface that
 * takes marks. The video is rendered in every state, since its metadata must load before there is
 * a ratio. Until then, or while the address is lost, a spinner covers the stage; a broken video
 * gets a message instead. Starting a mark pauses the video, and the finished area goes to the
 * caller.
 */
import { Spinner } from "~/pages/ui/button.tsx";
import { formatNoteTime } from "~/pages/ui/format.ts";
import { FittedBox } from "../fitted-box.tsx";
import { MarkSurface } from "../mark-surface.tsx";
import type { NoteArea } from "../note-area.ts";
import { annotationStart, type NoteDraft } from "../note-draft.ts";
import { NotesHint } from "../notes-hint.tsx";
import type { NotedVideo } from "./use-noted-video.ts";
import { VideoNotesOverlay } from "./video-notes-overlay.tsx";
import { isOnFrame } from "./video-times.ts";

interface VideoStageProps {
  readonly name: string;
  readonly player: NotedVideo;
  /**
   * Expected in the order of their start, as marks take their number from the index.
   */
  readonly notes: readonly NoteDraft[];
  /** The frame takes a note. */
  readonly canDraw: boolean;
  /**
   * Appears only once the video is ready.
   */
  readonly hint: string | undefined;
  /**
   * Gets the area alone; the caller adds the time of the frame.
   */
  readonly onMark: (area: NoteArea) => void;
  readonly onOpen: (id: string) => void;
}

/** The picture of a video, on which a still frame takes spots and boxes. */
export function VideoStage({ name, player, notes, canDraw, hint, onMark, onOpen }: VideoStageProps) {
  const { ratio, isLost, isBroken, isReady, pausedAt, setVideo, pause } = player;
  // Serves to foretell the next mark's number: paused at 5 s with notes at 2, 5 and 8 s, two
  // count, so the next is 3. Notes that start at the same time count as earlier.
  const isOver = (note: NoteDraft) => annotationStart(note) <= (pausedAt ?? 0);
  return (
    <div className="relative min-h-0 flex-1 p-4 pb-2">
      <FittedBox ratio={ratio ?? 16 / 9} hidden={ratio === undefined || isBroken}>
        {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos come without */}
        <video ref={setVideo} aria-label={name} playsInline preload="auto" className="size-full" />
        <VideoNotesOverlay player={player} annotations={notes} />
        <MarkSurface
          surface="this frame"
          marks={notes.flatMap((note, index) =>
            isOnFrame(note, pausedAt) ? [{ id: note.id, area: note.area!, n: index + 1 }] : [],
          )}
          next={notes.filter(isOver).length + 1}
          enabled={canDraw}
          label={`Noting the frame at ${formatNoteTime(pausedAt ?? 0)}`}
          onStart={pause}
          onMark={onMark}
          onOpen={onOpen}
        />
      </FittedBox>
      {isBroken ? (
        <p className="absolute inset-0 grid place-items-center p-6 text-center text-sm text-fg-secondary">
          This video can’t be played here.
        </p>
      ) : (
        (ratio === undefined || isLost) && (
          <span className="absolute inset-0 grid place-items-center">
            <Spinner size="lg" label={`Opening ${name}`} />
          </span>
        )
      )}
      <NotesHint>{isReady && hint}</NotesHint>
    </div>
  );
}
