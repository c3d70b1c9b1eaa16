/*
 * Offers the playback rates in a menu. SpeedMenu shows the rate it is given and reports a choice;
 * MediaSpeedMenu wraps it for a media element, writing the choice to the element and keeping a
 * copy for display.
 */
import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { Menu, MenuContent, MenuRadioGroup, MenuRadioItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { playbackRates, setPlaybackRate } from "./playback-speed.ts";

export interface PlaybackSpeed {
  readonly rate: number;
  readonly onRate: (rate: number) => void;
}

interface MediaSpeedMenuProps {
  readonly media: HTMLMediaElement;
  readonly container: HTMLElement | undefined;
}

/** The speed of a media element, which keeps it itself. */
export function MediaSpeedMenu({ media, container }: MediaSpeedMenuProps) {
  // Setting the element's rate causes no render, so the label needs this copy. It is read from the
  // element at mount and then follows the choices made in this menu.
  const [rate, setRate] = useState(media.playbackRate);
  const change = (next: number): void => {
    setPlaybackRate(media, next);
    setRate(next);
  };
  return <SpeedMenu rate={rate} onRate={change} container={container} />;
}

interface SpeedMenuProps extends PlaybackSpeed {
  readonly container: HTMLElement | undefined;
}

/**
 * Keeps no rate itself: the label and the marked item change once the caller passes the new rate
 * back.
 */
export function SpeedMenu({ rate, onRate, container }: SpeedMenuProps) {
  return (
    <Menu>
      <MenuTrigger
        render={
          <Button variant="ghost" size="sm" aria-label={`Speed, ${rate}×`} className="px-2 tabular-nums" />
        }
      >
        {rate}×
      </MenuTrigger>
      <MenuContent side="top" container={container} aria-label="Speed" className="w-32">
        <MenuRadioGroup value={rate} onValueChange={(next: number) => onRate(next)}>
          {playbackRates.map((one) => (
            <MenuRadioItem key={one} value={one} closeOnClick>
              {one}×
            </MenuRadioItem>
          ))}
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}
