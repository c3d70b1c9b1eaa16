/*
 * Stacks a ruler and two lanes over the same stretch of time. Notes without a span go to the
 * ruler, and spans go to the lane of their track. The picture lane is backed by a filmstrip and
 * the sound lane by a wave, each appearing once its data is there. A drag across a lane comes back
 * through `onSpan` with the track filled in.
 */
import { AnnotationTrack } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { AudioIcon, VideoIcon } from "~/pages/ui/icons.tsx";
import { SoundWave } from "~/pages/viewers/players/sound-wave.tsx";
import { useFrameCache } from "~/pages/viewers/players/use-frame-cache.ts";
import { type SoundReference, useSoundPeaks } from "~/pages/viewers/players/use-sound-peaks.ts";
import type { NoteDraft, NoteSpan } from "../note-draft.ts";
import { TimelineLane } from "./timeline-lane.tsx";
import { TimelineRuler } from "./timeline-ruler.tsx";
import type { NotedVideo } from "./use-noted-video.ts";
import { VideoFilmstrip } from "./video-filmstrip.tsx";

interface VideoTimelineProps {
  readonly player: NotedVideo;
  readonly sound: SoundReference;
  readonly notes: readonly NoteDraft[];
  readonly openedId: string | undefined;
  /**
   * No more notes fit, so the lanes get no `onSpan`.
   */
  readonly isFull: boolean;
  readonly onSpan: (span: NoteSpan) => void;
  readonly onOpen: (note: NoteDraft) => void;
}

/** A video from beginning to end: where its notes are, and lanes on which stretches of picture and sound are noted. */
export function VideoTimeline(props: VideoTimelineProps) {
  const { player, sound, notes, openedId, isFull, onSpan, onOpen } = props;
  const { src, video, isReady, length, ratio, playhead } = player;
  // Made here from the element, and handed to the filmstrip as the source of its stills.
  const frames = useFrameCache(video);
  const wave = useSoundPeaks(sound);
  // Numbers are given before the notes are split up, so they match those on the stage: if notes 1
  // and 3 are on the ruler, the lane with the second still shows 2.
  const entries = notes.map((note, index) => ({ note, n: index + 1, isOpen: note.id === openedId }));
  // What both lanes share. The lane reports only start and end, and the track is added here.
  const laneOf = (track: AnnotationTrack) => ({
    player,
    notes: entries.filter(({ note }) => note.span?.track === track),
    onSpan: isFull ? undefined : (span: Omit<NoteSpan, "track">) => onSpan({ ...span, track }),
    onOpen,
  });
  // The filmstrip is keyed by `src`, so another address mounts it anew with fresh canvases.
  return (
    <div className="grid shrink-0 grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1.5 px-4 pb-4 text-xs text-fg-secondary">
      <span className="flex items-center">Notes</span>
      <TimelineRuler player={player} notes={entries.filter(({ note }) => !note.span)} onOpen={onOpen} />
      <span className="flex items-center gap-1.5">
        <VideoIcon size={14} />
        Video
      </span>
      <TimelineLane
        {...laneOf(AnnotationTrack.VIDEO)}
        label="Video. Drag across it to note a span of the picture."
        className="h-12"
      >
        {isReady && ratio && <VideoFilmstrip key={src} frames={frames} duration={length} ratio={ratio} />}
      </TimelineLane>
      <span className="flex items-center gap-1.5">
        <AudioIcon size={14} />
        Audio
      </span>
      <TimelineLane
        {...laneOf(AnnotationTrack.AUDIO)}
        label="Audio. Drag across it to note a span of the sound."
        className="h-9"
      >
        {isReady && wave && playhead && (
          <div className="absolute inset-0 animate-fade py-1">
            <SoundWave wave={wave} playhead={playhead} duration={length} />
          </div>
        )}
      </TimelineLane>
    </div>
  );
}
