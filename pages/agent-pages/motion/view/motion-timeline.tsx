import { type Ref, type RefObject, useDeferredValue } from "react";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import type { LoadedStoryboard } from "../data/storyboard-query.ts";
import { useCuePreviews } from "../sound/cue-previews.ts";
import type { DecodedTrack } from "../sound/samples.ts";
import { waveformPeaks } from "../sound/waveform-peaks.ts";
import { isApplying } from "./note-progress.ts";
import { addAt, pointAt } from "./open-form.ts";
import { placeMoment } from "./place-moment.ts";
import type { SelectedSound, Selection } from "./selection.ts";
import type { ShownNote, ShownNotes } from "./shown-notes.ts";
import { NoteSlots, PlacementSlot } from "./timeline/note-slots.tsx";
import { bedLabel, soundLanes, type SoundState } from "./timeline/sound-lanes.tsx";
import { Timeline } from "./timeline/timeline.tsx";
import type { ReadyPiece } from "./use-piece-frames.ts";
import type { PieceNotes } from "./use-piece-notes.ts";
import type { PiecePlayer } from "./use-piece-player.ts";
import type { ShownView } from "./use-piece-view.ts";

interface MotionTimelineProps {
  readonly view: ShownView;
  readonly player: PiecePlayer;
  readonly notes: PieceNotes;
  readonly onOpenNote: (note: ShownNote) => void;
  readonly ready: ReadyPiece;
  readonly storyboard: LoadedStoryboard | undefined;
  readonly scope: RefObject<HTMLElement | null>;
  /** The row with the button that plays. */
  readonly head: Ref<HTMLDivElement>;
  /** What a form about a moment or a sound stands over. */
  readonly anchor: Ref<HTMLSpanElement>;
}

/** The timeline with the notes on it. */
export function MotionTimeline(props: MotionTimelineProps) {
  const { view, player, notes, onOpenNote, ready, storyboard, scope, head, anchor } = props;
  const { pointing, change } = view;
  const { sound, tracks } = player;
  const { duration, scenes, design } = ready;
  const moment = pointing?.kind === "moment" ? pointing.moment : undefined;
  const selected = pointing?.kind === "selection" ? pointing : undefined;
  const anchoredAt = moment?.seconds ?? (selected?.selection.kind === "sound" ? selected.seconds : undefined);
  const previews = useCuePreviews(design);
  // Their waves take a moment to work out, for which nothing else should wait.
  const music = useDeferredValue(tracks.music, null);
  const voice = useDeferredValue(tracks.voice, null);
  const isForFingers = useMediaQuery("(pointer: coarse)");
  const isNewest = !view.older;
  const select = ({ id, kind, name }: SelectedSound, at: number): void =>
    change({ type: "select", pointing: pointAt({ kind: "sound", sound: { id, kind, name } }, at) });
  const pickHere = (picked: SelectedSound): void => {
    player.pause();
    select(picked, player.clock.at());
  };
  const lanes = design
    ? soundLanes({
        design,
        duration,
        peaks: { ...previews, music: trackPeaks(music), voice: trackPeaks(voice) },
        stateOf: (id) => soundState(id, notes, selected?.selection),
        canPick: isNewest && !player.isPlaying,
        canPickMusic: isNewest,
        musicLevel: notes.music.shown,
        isForFingers,
        onCue: (cue) => {
          player.seek(cue.at);
          select(cue, cue.at);
        },
        onBed: () => design.bed && pickHere({ id: "bed", kind: "bed", name: bedLabel(design.bed) }),
        onMusic: () => pickHere({ id: "music", kind: "music", name: "Music" }),
      })
    : [];
  return (
    <Timeline
      scope={scope}
      head={head}
      piece={ready}
      player={player}
      storyboard={storyboard}
      sound={sound.has ? { muted: sound.muted, onMute: () => sound.mute() } : undefined}
      lanes={lanes}
      onToggle={player.toggle}
      onSeek={player.seek}
      onAdd={() => {
        player.pause();
        change({ type: "select", pointing: addAt(player.clock.at()) });
      }}
    >
      <NoteSlots notes={notes.current} duration={duration} onOpen={onOpenNote} />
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

function soundState(id: string, { current }: ShownNotes, selection: Selection | undefined): SoundState {
  const notes = current.filter((note) => note.kind === "sound" && note.sound.id === id);
  return {
    picked: selection?.kind === "sound" && selection.sound.id === id,
    noted: notes.length > 0,
    changing: notes.some(isApplying),
  };
}

const peaksOfTracks = new WeakMap<DecodedTrack, Float32Array>();

/** Worked out once for each file. */
function trackPeaks(track: DecodedTrack | null | undefined): Float32Array | undefined {
  if (!track) return undefined;
  const peaks = peaksOfTracks.get(track) ?? waveformPeaks(track.channels, track.sampleRate);
  peaksOfTracks.set(track, peaks);
  return peaks;
}
