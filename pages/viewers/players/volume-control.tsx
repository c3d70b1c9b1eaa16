/*
 * Draws a mute button beside a volume slider, both showing one derived loudness. It keeps no state
 * of its own: clicks and slider values go to the callbacks, and the outcome comes back as props.
 */
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { MutedIcon, SoundLowIcon, SoundOnIcon } from "~/pages/ui/icons.tsx";
import { Slider } from "~/pages/ui/slider.tsx";
import type { ShortcutId } from "~/pages/ui/tooltip.tsx";

export interface VolumeControlProps {
  readonly muted: boolean;
  /** From 0 to 1. */
  readonly volume: number;
  readonly onMute: () => void;
  readonly onVolume: (volume: number) => void;
  /** The command that mutes here. */
  readonly command?: ShortcutId;
}

export function VolumeControl({
  muted,
  volume,
  onMute,
  onVolume,
  command = "viewer.mute",
}: VolumeControlProps) {
  const heard = muted ? 0 : volume;
  // Muted at 0.8 counts as 0: the muted icon, "Unmute" and a slider at its start. Unmuted, 0.49
  // gets the low icon and 0.5 the full one.
  const Icon = heard === 0 ? MutedIcon : heard < 0.5 ? SoundLowIcon : SoundOnIcon;
  return (
    <span className="flex items-center">
      <IconButton label={heard === 0 ? "Unmute" : "Mute"} shortcut={command} onClick={onMute}>
        <Icon />
      </IconButton>
      <Slider
        label="Volume"
        min={0}
        max={1}
        step={0.01}
        value={heard}
        valueText={heard === 0 ? "Muted" : `${Math.round(heard * 100)}%`}
        onValueChange={onVolume}
        className="@max-md:hidden"
      />
    </span>
  );
}
