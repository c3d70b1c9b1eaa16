import type { ReactNode } from "react";
import { RoundButton } from "~/pages/ui/icon-button.tsx";
import { PauseIcon, PlayIcon } from "~/pages/ui/icons.tsx";
import { MediaScrubber, type MediaScrubberProps } from "./media-scrubber.tsx";
import { PlayerTime } from "./player-time.tsx";

interface CompactAudioControlsProps extends Omit<MediaScrubberProps, "frames" | "chapters"> {
  readonly isPlaying: boolean;
  readonly action?: ReactNode;
}

/** The controls of a sound, in one row. */
export function CompactAudioControls({ isPlaying, action, ...scrubber }: CompactAudioControlsProps) {
  const { playhead, duration, disabled, onToggle } = scrubber;
  return (
    <div role="toolbar" aria-label="Playback" className="flex w-full min-w-0 items-center gap-3">
      <RoundButton
        label={isPlaying ? "Pause" : "Play"}
        shortcut="viewer.play"
        disabled={disabled}
        onClick={onToggle}
      >
        {isPlaying ? <PauseIcon className="fill-current" /> : <PlayIcon className="fill-current" />}
      </RoundButton>
      <MediaScrubber {...scrubber} />
      <PlayerTime playhead={playhead} duration={duration} />
      {action}
    </div>
  );
}
