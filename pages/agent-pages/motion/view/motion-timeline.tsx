import { type Ref, type RefObject } from "react";
import type { PieceFacts } from "./piece-signals.ts";
import { placeMoment } from "./place-moment.ts";
import { useCuePreviews } from "../sound/cue-previews.ts";
import type { DecodedTrack } from "../sound/samples.ts";
import { waveformPeaks } from "../sound/waveform-peaks.ts";
import { isApplying } from "./note-progress.ts";
import type { SelectedSound, Selection } from "./selection.ts";
import type { ShownNotes } from "./shown-notes.ts";
import { bedLabel, soundLanes, type SoundState } from "./timeline/sound-lanes.tsx";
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
  const { player, editing, shownNotes, storyboard, sound, music, versions } = piece;
  const { moment, selected } = editing;
  const { duration, scenes } = facts;
  const anchoredAt = moment?.seconds ?? (selected?.selection.kind === "sound" ? selected.seconds : undefined);
  const { design, tracks } = sound;
  const previews = useCuePreviews(design);
  const isNewest = !versions.chosen;
  const select = ({ id, kind, name }: SelectedSound, at: number): void =>
    editing.select({ kind: "sound", sound: { id, kind, name } }, at);
  const pickHere = (picked: SelectedSound): void => {
    player.pause();
    select(picked, player.clock.at());
  };
  const lanes = design
    ? soundLanes({
        design,
        duration,
        peaks: { ...previews, music: trackPeaks(tracks.music), voice: trackPeaks(tracks.voice) },
        stateOf: (id) => soundState(id, shownNotes, selected?.selection),
        canPick: isNewest && !player.isPlaying,
        canPickMusic: isNewest,
        musicLevel: music.shown,
        onCue: (cue) => {
          piece.seek(cue.at);
          select(cue, cue.at);
        },
        onBed: () => design.bed && pickHere({ id: "bed", kind: "bed", name: bedLabel(design.bed) }),
        onMusic: () => pickHere({ id: "music", kind: "music", name: "Music" }),
      })
    : [];
  return (
    <Timeline
      scope={scope}
      piece={facts}
      player={player}
      storyboard={storyboard}
      sound={sound.has ? { muted: sound.muted, onMute: () => sound.mute() } : undefined}
      lanes={lanes}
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
