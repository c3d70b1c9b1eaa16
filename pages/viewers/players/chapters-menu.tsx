import { useCallback, useEffect, useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { chapterIndexAt, chapterLabel, type MediaChapter, quarterSecond } from "./chapters.ts";
import type { FrameSource } from "./hover-frames.ts";
import type { Playhead } from "./media-playhead.ts";

interface ChaptersMenuProps {
  /** Only those within the video. */
  readonly chapters: readonly MediaChapter[];
  readonly playhead: Playhead;
  readonly duration: number;
  readonly onSeek: (seconds: number) => void;
  readonly frames: () => FrameSource | undefined;
  readonly aspect: number;
  readonly container: HTMLElement | undefined;
}

/** Says which chapter plays, and leads to the others. */
export function ChaptersMenu(props: ChaptersMenuProps) {
  const { chapters, playhead, duration, onSeek, frames, aspect, container } = props;
  const [current, setCurrent] = useState(() => chapterIndexAt(chapters, playhead.at()));
  useEffect(
    () => playhead.follow((seconds) => setCurrent(chapterIndexAt(chapters, seconds))),
    [playhead, chapters],
  );
  const label = chapterLabel(chapters, current);
  return (
    <Menu>
      <MenuTrigger
        render={
          <Button
            variant="ghost"
            size="sm"
            aria-label={`Chapters, now ${label}`}
            className="min-w-0 shrink px-2 @max-xs:hidden"
          />
        }
      >
        <span className="truncate">{label}</span>
      </MenuTrigger>
      <MenuContent side="top" align="start" container={container} aria-label="Chapters" className="w-72">
        {chapters.map(({ start, title, number }, index) => {
          const end = chapters[index + 1]?.start ?? duration;
          return (
            <MenuItem key={start} onClick={() => onSeek(start)}>
              <ChapterStill
                seconds={quarterSecond(start + Math.min(0.5, (end - start) / 2))}
                frames={frames}
                aspect={aspect}
              />
              <span className="min-w-0 flex-1 truncate">
                {number ?? index + 1}. {title}
              </span>
              <span className="text-meta tabular-nums">{formatMediaTime(start)}</span>
            </MenuItem>
          );
        })}
      </MenuContent>
    </Menu>
  );
}

interface ChapterStillProps {
  readonly seconds: number;
  readonly frames: () => FrameSource | undefined;
  readonly aspect: number;
}

const widest = 64;
const tallest = 36;

function ChapterStill({ seconds, frames, aspect }: ChapterStillProps) {
  const draw = useCallback(
    (canvas: HTMLCanvasElement | null) => {
      if (canvas) frames()?.still(seconds, canvas);
    },
    [frames, seconds],
  );
  const [width, height] = [Math.min(widest, tallest * aspect), Math.min(tallest, widest / aspect)];
  return (
    <canvas
      ref={draw}
      aria-hidden
      width={Math.round(width * 2)}
      height={Math.round(height * 2)}
      style={{ width, height }}
      className="shrink-0 rounded-sm bg-fill"
    />
  );
}
