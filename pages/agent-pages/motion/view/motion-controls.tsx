/*
 * Connects the piece's own player to the controls that media files use as well. The clock, speed
 * and sound come from the player, while length, scenes and stills come from the stage. Until the
 * piece is ready, or once it is lost, the controls are disabled.
 */
import { useMemo } from "react";
import { PlayerControls } from "~/pages/viewers/players/player-controls.tsx";
import { storyboardFrames } from "./storyboard-frames.ts";
import type { PiecePlayer } from "./use-piece-player.ts";
import type { PieceStageState } from "./use-piece-stage.ts";

interface MotionControlsProps {
  readonly player: PiecePlayer;
  readonly stage: PieceStageState;
  /** What fills the screen. */
  readonly screen: HTMLElement | null;
}

/** What plays the piece while it is watched. */
export function MotionControls({
  player,
  stage: { ready, isLost, storyboard },
  screen,
}: MotionControlsProps) {
  const { rate, setRate, clock, isPlaying, hold, sound } = player;
  // Built again only when the storyboard changes, not each time the controls are drawn.
  const stills = useMemo(() => storyboard && storyboardFrames(storyboard), [storyboard]);
  return (
    <PlayerControls
      playhead={clock}
      duration={ready?.duration ?? 0}
      chapters={ready?.scenes}
      isPlaying={isPlaying}
      disabled={!ready || isLost}
      onSeek={player.seek}
      onScrub={hold}
      onToggle={player.toggle}
      media={null}
      frames={stills}
      speed={{ rate, onRate: setRate }}
      playCommand="motion.play"
      sound={
        sound.has
          ? {
              muted: sound.muted,
              volume: sound.volume,
              // Wrapped so that mute gets no argument, whatever the controls pass along.
              onMute: () => sound.mute(),
              onVolume: sound.setVolume,
              command: "motion.mute",
            }
          : undefined
      }
      stage={screen}
    />
  );
}
