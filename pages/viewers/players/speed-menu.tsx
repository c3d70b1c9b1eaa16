import { useState } from "react";
import { playbackRates, setPlaybackRate } from "~/pages/files/viewer-support/playback-speed.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Menu, MenuContent, MenuRadioGroup, MenuRadioItem, MenuTrigger } from "~/pages/ui/menu.tsx";

interface SpeedMenuProps {
  readonly media: HTMLMediaElement;
  readonly container: HTMLElement | undefined;
}

export function SpeedMenu({ media, container }: SpeedMenuProps) {
  const [rate, setRate] = useState(media.playbackRate);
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
        <MenuRadioGroup
          value={rate}
          onValueChange={(next: number) => {
            setPlaybackRate(media, next);
            setRate(next);
          }}
        >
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
