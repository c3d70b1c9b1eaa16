import { type ReactNode, useEffect, useRef } from "react";
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { NoteNumberBadge } from "~/pages/files/viewer-support/note-number-badge.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { AudioIcon, VideoIcon } from "~/pages/ui/icons.tsx";
import { SoundWave } from "~/pages/viewers/players/sound-wave.tsx";
import { useFrameCache } from "~/pages/viewers/players/use-frame-cache.ts";
import { type SoundReference, useSoundPeaks } from "~/pages/viewers/players/use-sound-peaks.ts";
import { annotationStart, type NoteDraft, type NoteSpan } from "../note-draft.ts";
import { noteKindLabel, notePositionText } from "../note-kind.ts";
import { useLaneDrag } from "./lane-drag.ts";
import type { NotedVideo } from "./use-noted-video.ts";
import { VideoFilmstrip } from "./video-filmstrip.tsx";
import { timelineTicks } from "./video-times.ts";

interface VideoTimelineProps {
  readonly player: NotedVideo;
  readonly sound: SoundReference;
  readonly notes: readonly NoteDraft[];
  readonly openedId: string | undefined;
  readonly isFull: boolean;
  readonly onSpan: (span: NoteSpan) => void;
  readonly onOpen: (note: NoteDraft) => void;
}

/** A video from beginning to end: where its notes are, and lanes on which stretches of picture and sound are noted. */
export function VideoTimeline(props: VideoTimelineProps) {
  const { player, sound, notes, openedId, isFull, onSpan, onOpen } = props;
  const { video, isReady, length, ratio, playhead, seek } = player;
  const frames = useFrameCache(video);
  const wave = useSoundPeaks(sound);
  const ruler = useLaneDrag({ length, enabled: isReady, onSeek: seek });
  const entries = notes.map((note, index) => ({ note, n: index + 1, isOpen: note.id === openedId }));
  const laneOf = (track: AnnotationTrack) => ({
    player,
    notes: entries.filter(({ note }) => note.span?.track === track),
    onSpan: isFull ? undefined : (span: Omit<NoteSpan, "track">) => onSpan({ ...span, track }),
    onOpen,
  });
  return (
    <div className="grid shrink-0 grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1.5 px-4 pb-4 text-xs text-fg-secondary">
      <span className="flex items-center">Notes</span>
      <div className="relative h-8 touch-none select-none" {...ruler.listeners}>
        {isReady &&
          timelineTicks(length).map((seconds) => (
            <span
              key={seconds}
              style={{ left: place(seconds, length) }}
              className="absolute inset-y-0 flex items-end border-s border-line ps-1 text-fg-tertiary tabular-nums"
            >
              {/* The last one would stand beyond the end. */}
              {seconds < length * 0.95 && formatMediaTime(seconds)}
            </span>
          ))}
        {entries
          .filter(({ note }) => !note.span)
          .map(({ note, n }) => (
            <button
              key={note.id}
              type="button"
              data-annotation-id={note.id}
              aria-label={noteName(note, n)}
              onClick={() => onOpen(note)}
              style={{ left: place(annotationStart(note), length) }}
              className="absolute top-0 z-3 -translate-x-1/2 rounded-full"
            >
              <NoteNumberBadge n={n} />
            </button>
          ))}
        <PlayheadLine player={player} />
      </div>
      <span className="flex items-center gap-1.5">
        <VideoIcon size={14} />
        Video
      </span>
      <Lane
        {...laneOf(AnnotationTrack.VIDEO)}
        label="Video. Drag across it to note a span of the picture."
        className="h-12"
      >
        {isReady && ratio && <VideoFilmstrip frames={frames} duration={length} ratio={ratio} />}
      </Lane>
      <span className="flex items-center gap-1.5">
        <AudioIcon size={14} />
        Audio
      </span>
      <Lane
        {...laneOf(AnnotationTrack.AUDIO)}
        label="Audio. Drag across it to note a span of the sound."
        className="h-9"
      >
        {isReady && wave && playhead && (
          <div className="absolute inset-0 animate-fade py-1">
            <SoundWave wave={wave} playhead={playhead} duration={length} />
          </div>
        )}
      </Lane>
    </div>
  );
}

interface LaneProps {
  readonly player: NotedVideo;
  readonly label: string;
  readonly notes: readonly { readonly note: NoteDraft; readonly n: number; readonly isOpen: boolean }[];
  readonly onSpan: ((span: Omit<NoteSpan, "track">) => void) | undefined;
  readonly onOpen: (note: NoteDraft) => void;
  readonly className: string;
  readonly children: ReactNode;
}

function Lane({ player, label, notes, onSpan, onOpen, className, children }: LaneProps) {
  const { length, isReady, seek } = player;
  const { stretch, listeners } = useLaneDrag({ length, enabled: isReady, onSpan, onSeek: seek });
  const boxOf = ({ start, end }: Omit<NoteSpan, "track">) => ({
    left: place(start, length),
    width: place(end - start, length),
  });
  return (
    <div
      role="group"
      aria-label={label}
      className={cn(
        "relative touch-none rounded-lg bg-fill select-none",
        isReady && "cursor-crosshair",
        className,
      )}
      {...listeners}
    >
      <div className="absolute inset-0 overflow-clip rounded-lg">{children}</div>
      {notes.map(({ note, n, isOpen }) => (
        <button
          key={note.id}
          type="button"
          data-annotation-id={note.id}
          aria-label={noteName(note, n)}
          onClick={() => onOpen(note)}
          style={boxOf(note.span!)}
          className={cn(
            "absolute inset-y-0 flex min-w-1.5 cursor-pointer items-start overflow-clip rounded-lg border-2 border-accent p-0.5",
            isOpen ? "bg-accent/50" : "bg-accent/25",
          )}
        >
          <NoteNumberBadge n={n} />
        </button>
      ))}
      {stretch && (
        <span
          style={boxOf(stretch)}
          className="pointer-events-none absolute inset-y-0 rounded-lg border-2 border-dashed border-accent bg-accent/25"
        />
      )}
      <PlayheadLine player={player} />
    </div>
  );
}

/** Moves with the video, without a render for each moment. */
function PlayheadLine({ player: { playhead, length } }: { readonly player: NotedVideo }) {
  const line = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    if (!playhead) return undefined;
    const show = (seconds: number) => {
      if (line.current) line.current.style.left = place(seconds, length);
    };
    show(playhead.at());
    return playhead.follow(show);
  }, [playhead, length]);
  return (
    <span
      ref={line}
      aria-hidden
      className="pointer-events-none absolute -inset-y-0.75 z-2 w-0.5 -translate-x-1/2 bg-fg"
    />
  );
}

function noteName(note: NoteDraft, n: number): string {
  return `Note ${n}, ${noteKindLabel(note).label} ${notePositionText(note)}`;
}

function place(seconds: number, length: number): string {
  return `${(seconds / (length || 1)) * 100}%`;
}
