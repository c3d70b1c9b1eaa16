import { useState } from "react";
import { Chip } from "~/pages/ui/chip.tsx";
import { ChevronDownIcon, DownloadIcon, iconSize } from "~/pages/ui/icons.tsx";
import {
  Menu,
  MenuContent,
  MenuGroup,
  MenuGroupLabel,
  MenuIconItem,
  MenuRadioGroup,
  MenuRadioItem,
  MenuSplitRow,
  MenuTrigger,
} from "~/pages/ui/menu.tsx";
import { ListRowText } from "~/pages/ui/rows.tsx";
import { versionChipClass } from "~/pages/ui/versions.tsx";
import type { MotionVersion } from "../data/versions.ts";
import type { FinishedRender } from "./export/use-export.ts";
import { authorText, sinceText } from "./moment-texts.ts";

interface VersionsMenuProps {
  readonly versions: readonly MotionVersion[];
  readonly videos: readonly FinishedRender[];
  readonly shown: MotionVersion | FinishedRender | undefined;
  readonly author: string;
  /** Notes are made on the newest, so there is nothing to choose. */
  readonly disabled: boolean;
  readonly onVersion: (version: MotionVersion) => void;
  readonly onVideo: (render: FinishedRender) => void;
  readonly onDownload: (render: FinishedRender) => void;
}

/** Which version of a piece shows, and the way to the others and to its videos. */
export function VersionsMenu(props: VersionsMenuProps) {
  const { versions, videos, shown, author, disabled, onVersion, onVideo, onDownload } = props;
  const [isOpen, setOpen] = useState(false);
  const label = shown ? shownLabel(shown) : "v1";
  if (disabled) return <Chip>{label}</Chip>;
  if (versions.length + videos.length < 2) return null;
  const choose = (value: string): void => {
    const version = versions.find((one) => valueOf(one) === value);
    const video = videos.find((one) => valueOf(one) === value);
    if (version) onVersion(version);
    if (video) onVideo(video);
    setOpen(false);
  };
  return (
    <Menu open={isOpen} onOpenChange={setOpen} modal={false}>
      <MenuTrigger aria-label={`Versions, showing ${label}`} className={versionChipClass}>
        {label}
        <ChevronDownIcon size={iconSize.xs} className="text-fg-secondary" />
      </MenuTrigger>
      <MenuContent align="end" className="w-80">
        <MenuRadioGroup value={shown && valueOf(shown)} onValueChange={choose}>
          <MenuGroup>
            <MenuGroupLabel>Versions</MenuGroupLabel>
            {versions.toReversed().map((version) => {
              const { number, note, by, at } = version;
              const facts = [note, authorText(by, author), sinceText(at)];
              return (
                <MenuRadioItem key={valueOf(version)} value={valueOf(version)}>
                  <ListRowText detail={facts.filter(Boolean).join(" · ")}>{`v${number}`}</ListRowText>
                </MenuRadioItem>
              );
            })}
          </MenuGroup>
          {videos.length > 0 && (
            <MenuGroup>
              <MenuGroupLabel>Exports</MenuGroupLabel>
              {videos.toReversed().map((video) => (
                <MenuSplitRow key={valueOf(video)}>
                  <MenuRadioItem value={valueOf(video)}>
                    <ListRowText
                      detail={[authorText(video.by, author), sinceText(video.at)].filter(Boolean).join(" · ")}
                    >
                      {`Video of v${video.v}`}
                    </ListRowText>
                  </MenuRadioItem>
                  <MenuIconItem
                    label={`Download the video of v${video.v}`}
                    closeOnClick={false}
                    onClick={() => onDownload(video)}
                  >
                    <DownloadIcon size={iconSize.sm} />
                  </MenuIconItem>
                </MenuSplitRow>
              ))}
            </MenuGroup>
          )}
        </MenuRadioGroup>
      </MenuContent>
    </Menu>
  );
}

/** "v2", or "Video of v2". */
export function shownLabel(shown: MotionVersion | FinishedRender): string {
  return "v" in shown ? `Video of v${shown.v}` : `v${shown.number}`;
}

function valueOf(shown: MotionVersion | FinishedRender): string {
  return "v" in shown ? `mp4:${shown.at}` : `v:${shown.number}`;
}
