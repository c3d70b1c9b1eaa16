/*
 * Turns a sound design into lanes for the timeline: the separate sounds packed into rows, then
 * voice-over, bed and music. Each lane gives functions for its height and content, which are
 * called with the scale, so zooming needs no new list. Blocks are placed in percent of the
 * duration, while rows, shown details and waves are worked out in pixels. CueButton and
 * TrackButton share the look and the pressed, disabled and changing states, which come from
 * `stateOf` and the two pick flags.
 */
import type { ComponentType, ReactNode } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { formatMediaTime, formatNoteTime } from "~/pages/ui/format.ts";
import {
  AudioIcon,
  DictateIcon,
  HitIcon,
  iconSize,
  KeyboardIcon,
  MusicIcon,
  RiserIcon,
  SwellIcon,
  TickIcon,
  TodoIcon,
  WhooshIcon,
} from "~/pages/ui/icons.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { type CueKind, cueSpan, type SoundCue } from "../../sound/cues.ts";
import type { SoundBed, SoundDesign, SoundTrack } from "../../sound/sound-design.ts";
import { levelText } from "../music-level.ts";
import { leastCueWidth, packRows } from "./geometry.ts";
import { LaneWave } from "./lane-wave.tsx";
import type { Lane } from "./timeline.tsx";

/** How the notes on a sound stand. */
export interface SoundState {
  readonly picked: boolean;
  readonly noted: boolean;
  readonly changing: boolean;
}

interface SoundLanesOptions {
  readonly design: SoundDesign;
  readonly duration: number;
  /**
   * The cues' peaks are keyed by cue id. Where peaks are absent, the block still shows and its
   * wave stays blank.
   */
  readonly peaks: {
    readonly cues: ReadonlyMap<string, Float32Array>;
    readonly bed?: Float32Array | undefined;
    readonly music: Float32Array | undefined;
    readonly voice: Float32Array | undefined;
  };
  /**
   * Called with the ids of cues and also with the fixed ids "bed" and "music".
   */
  readonly stateOf: (soundId: string) => SoundState;
  /** Notes can be made on them now. */
  readonly canPick: boolean;
  /**
   * Rules the music alone; cues and bed follow `canPick`.
   */
  readonly canPickMusic: boolean;
  readonly musicLevel: number;
  /** People press with their fingers, which need more room. */
  readonly isForFingers: boolean;
  readonly onCue: (cue: SoundCue) => void;
  readonly onBed: () => void;
  readonly onMusic: () => void;
}

const icons: Readonly<
  Record<CueKind, ComponentType<{ readonly size?: number | string; className?: string }>>
> = {
  hit: HitIcon,
  whoosh: WhooshIcon,
  riser: RiserIcon,
  tick: TickIcon,
  type: KeyboardIcon,
  pop: TodoIcon,
  swell: SwellIcon,
};
const cueRowHeight = 26;
const fingerRowHeight = 32;
const trackHeight = 32;
/** Narrower cues show no name, and the narrowest only what kind they are. */
const namedWidth = 110;
/**
 * From this width a cue shows its wave as well: one 30 pixels wide has only the icon, 80 adds the
 * wave, and 120 the name too.
 */
const drawnWidth = 40;

/** The rows of a piece's sounds: each by itself, then the speech and the music under them. */
export function soundLanes(options: SoundLanesOptions): readonly Lane[] {
  const { design, duration, peaks, stateOf, canPick, canPickMusic, musicLevel } = options;
  const { cues, voice, bed, music } = design;
  const rowHeight = options.isForFingers ? fingerRowHeight : cueRowHeight;
  // Keeps the cues' order, as the rows and styles below are matched to cues by index. Each span is
  // cut to the piece: in one of 10 seconds, −0.3 to 0.5 becomes 0 to 0.5, and 9.8 to 11 becomes
  // 9.8 to 10.
  const spans = cues.map((cue) => {
    const [start, end] = cueSpan(cue);
    const from = Math.max(0, start);
    // The outer maximum keeps a cue that starts after the end from getting a negative length.
    return { from, to: Math.max(from, Math.min(end, duration)) };
  });
  // Rows count from 0, so the highest plus one is their number: 0, 1, 2, 1, 0 makes three.
  const rowsAt = (scale: number): number => 1 + Math.max(0, ...packRows(spans, scale));
  // Clamps both ends before taking the width, so a track that runs past the piece ends with it.
  // From 5 to 15 in a piece of 20 seconds gives left 25% and width 50%.
  const place = ({ from, to }: Pick<SoundTrack, "from" | "to">) => ({
    left: `${(clamp(from, 0, duration) / duration) * 100}%`,
    width: `${((clamp(to, 0, duration) - clamp(from, 0, duration)) / duration) * 100}%`,
  });
  // The order here is the order of the lanes. A sound that the design lacks leaves no entry after
  // the filter at the end.
  const lanes: readonly (Lane | undefined)[] = [
    cues.length === 0
      ? undefined
      : {
          name: "Sounds",
          icon: AudioIcon,
          // Drawn larger, the sounds need fewer rows; the lane keeps its height all the same.
          height: (scale: number, fitted: number) => Math.max(rowsAt(scale), rowsAt(fitted)) * rowHeight + 4,
          content: (scale: number) => {
            // Packed anew for each scale, since cues that collide when zoomed out may fit in one
            // row when drawn larger. In row 2 with rows of 26 pixels, a cue has its top at 3 + 52
            // = 55 and is 22 high.
            const rows = packRows(spans, scale);
            return (
              <div role="group" aria-label="Sounds">
                {cues.map((cue, index) => (
                  <CueButton
                    key={cue.id}
                    cue={cue}
                    width={Math.max(leastCueWidth, (spans[index]!.to - spans[index]!.from) * scale)}
                    style={{
                      ...place(spans[index]!),
                      top: 3 + rows[index]! * rowHeight,
                      height: rowHeight - 4,
                    }}
                    scale={scale}
                    peaks={peaks.cues.get(cue.id)}
                    state={stateOf(cue.id)}
                    disabled={!canPick}
                    onClick={() => options.onCue(cue)}
                  />
                ))}
              </div>
            );
          },
        },
    voice && {
      name: "Voice-over",
      icon: DictateIcon,
      height: () => trackHeight,
      // A plain block and no button: the voice-over cannot be picked here and shows no note state.
      // Its wave begins at the track's offset into the recording.
      content: (scale: number) => (
        <div style={place(voice)} className={blockClass}>
          <DictateIcon size={iconSize.xs} className="shrink-0" />
          Voice-over
          <LaneWave peaks={peaks.voice} from={voice.offset} scale={scale} />
        </div>
      ),
    },
    bed && {
      name: "Bed",
      icon: MusicIcon,
      height: () => trackHeight,
      // The bed's wave is read at the piece's own time, from where the block begins, and not from
      // an offset as for voice and music.
      content: (scale: number) => (
        <TrackButton
          label={`${bedLabel(bed)}, from ${formatMediaTime(bed.from)}`}
          name={bedLabel(bed)}
          style={place(bed)}
          state={stateOf("bed")}
          disabled={!canPick}
          onClick={options.onBed}
        >
          <LaneWave peaks={peaks.bed} from={Math.max(0, bed.from)} scale={scale} />
        </TrackButton>
      ),
    },
    music && {
      name: "Music",
      icon: MusicIcon,
      height: () => trackHeight,
      // `loudness` stretches the wave's height by the level: 6 gives 1, −14 about 0.32 and −34
      // gives 0.1. Changing the level therefore needs no new peaks.
      content: (scale: number) => (
        <TrackButton
          label={`Music, ${levelText(musicLevel)}, from ${formatMediaTime(music.from)}`}
          name={`Music · ${levelText(musicLevel)}`}
          style={place(music)}
          state={stateOf("music")}
          disabled={!canPickMusic}
          onClick={options.onMusic}
        >
          <LaneWave
            peaks={peaks.music}
            from={music.offset}
            scale={scale}
            loudness={10 ** ((musicLevel - 6) / 40)}
          />
        </TrackButton>
      ),
    },
  ];
  return lanes.filter((lane) => lane !== undefined);
}

/** "Pulse bed · 120 bpm". */
export function bedLabel({ style, bpm }: SoundBed): string {
  // The style must have at least one character, as the first is taken without asking.
  return `${style[0]!.toUpperCase()}${style.slice(1)} bed · ${bpm} bpm`;
}

/**
 * Positioned absolutely, so blocks do not push each other along and each needs its place from a
 * style.
 */
const blockClass = cn(
  "absolute inset-y-0.5 flex items-center gap-1.5 overflow-hidden rounded-sm bg-fill px-1.5 text-xs whitespace-nowrap text-fg-secondary",
);
/**
 * Takes its look from `aria-pressed` and `disabled`, so a button with this class has to set both.
 */
const stateClass = "film over:film-state-hover aria-pressed:shadow-ui-selected disabled:opacity-60";

interface CueButtonProps {
  readonly cue: SoundCue;
  /**
   * The drawn width in pixels, which decides what fits inside; the one in `style` is a percentage
   * and sets the size itself.
   */
  readonly width: number;
  readonly style: {
    readonly left: string;
    readonly width: string;
    readonly top: number;
    readonly height: number;
  };
  readonly scale: number;
  readonly peaks: Float32Array | undefined;
  readonly state: SoundState;
  readonly disabled: boolean;
  readonly onClick: () => void;
}

function CueButton({ cue, width, style, scale, peaks, state, disabled, onClick }: CueButtonProps) {
  const { name, at, kind } = cue;
  const Icon = icons[kind];
  // The minimum width equals the one packRows reckons with, so very short cues do not cover their
  // neighbours. A first word followed by a dot is left out of the visible name, as in "Hit · Logo
  // lands", which shows "Logo lands"; the tooltip and the spoken label keep it whole.
  return (
    <Tooltip label={`${name} · ${formatNoteTime(at)}`}>
      <button
        type="button"
        data-own-press=""
        aria-label={`${name}, at ${formatMediaTime(at)}`}
        aria-pressed={state.picked}
        disabled={disabled}
        onClick={onClick}
        style={{ ...style, minWidth: leastCueWidth }}
        className={cn(blockClass, "inset-y-auto gap-1", stateClass, state.changing && "shimmer absolute!")}
      >
        <Icon size={iconSize.xs} className="shrink-0" />
        {width >= namedWidth && <span className="truncate">{name.replace(/^\S+ · /, "")}</span>}
        {width >= drawnWidth && <LaneWave peaks={peaks} from={0} scale={scale} />}
        {state.noted && <NotedDot />}
      </button>
    </Tooltip>
  );
}

interface TrackButtonProps {
  /**
   * Spoken in place of the visible name, and also tells when the track starts.
   */
  readonly label: string;
  readonly name: string;
  readonly style: { readonly left: string; readonly width: string };
  readonly state: SoundState;
  readonly disabled: boolean;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

/**
 * Shared by bed and music. The wave comes in as `children` after the name and fills the width that
 * is left.
 */
function TrackButton({ label, name, style, state, disabled, onClick, children }: TrackButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={state.picked}
      disabled={disabled}
      onClick={onClick}
      style={style}
      className={cn(blockClass, stateClass, state.changing && "shimmer absolute!")}
    >
      <MusicIcon size={iconSize.xs} className="shrink-0" />
      {name}
      {children}
      {state.noted && <NotedDot />}
    </button>
  );
}

/**
 * Lies over the corner of its button, so it takes no width from the name or the wave.
 */
function NotedDot() {
  return <span className="absolute end-1 top-1 size-1.5 rounded-full bg-accent" />;
}
