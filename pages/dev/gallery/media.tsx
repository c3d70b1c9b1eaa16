/*
 * Shows media tiles in their various shapes and states, then a filter above a strip of small
 * pictures. The filter's value comes from the parent and goes back to it through a callback, while
 * the item chosen in the strip is local state. The strip's groups are built once when the module
 * loads, thumbnails included, so each render passes the same objects. Tiles that need a click
 * handler get one that does nothing.
 */
import { useState } from "react";
import { Chip, ChipGroup } from "~/pages/ui/chip.tsx";
import { formatMediaTime } from "~/pages/ui/format.ts";
import { iconSize, ImageFileIcon, PlayIcon } from "~/pages/ui/icons.tsx";
import { Filmstrip } from "~/pages/ui/media/filmstrip.tsx";
import { MediaTile } from "~/pages/ui/media/media-tile.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { Thumb } from "~/pages/ui/thumb.tsx";
import { demoMedia, doNothing } from "./demo-media.ts";
import { GalleryCaption, GallerySection } from "./frame.tsx";
import { type MediaFilter, mediaFilters } from "./media-filters.ts";

interface GalleryMediaProps {
  readonly filter: MediaFilter;
  /**
   * The parent owns the choice: pressing a chip calls this, and the chips show the change only
   * once a new filter prop comes back.
   */
  readonly onFilter: (filter: MediaFilter) => void;
}

/** Tiles of pictures and videos in every state, and the strip that goes through them. */
export function GalleryMedia({ filter, onFilter }: GalleryMediaProps) {
  // Holds the id of an item in stripGroups, not a position. It starts on "t1", the teaser, which
  // is the fifth item counted across both groups. Filmstrip reports a choice through onSelect, and
  // the id returns to it as current.
  const [current, setCurrent] = useState("t1");
  return (
    <>
      <GallerySection name="Media tiles at their true aspect" className="items-start gap-6">
        <Tiles />
      </GallerySection>
      <GallerySection name="Filmstrip" className="block">
        <ChipGroup aria-label="Show" value={filter} onValueChange={onFilter} items={mediaFilters} />
        <Filmstrip
          aria-label="What this run made"
          current={current}
          onSelect={setCurrent}
          groups={stripGroups}
        />
      </GallerySection>
    </>
  );
}

/**
 * Each sample sits in a caption that sets its width, 256 unless told otherwise; the upright 9:16
 * tile asks for 128 and so stays less tall. At 9:16 a width of 128 gives a height of about 228,
 * where 256 would give about 455. The waiting, failed and empty tiles have no poster, and their
 * state prop picks what is shown. Progress is a fraction, so 0.66 goes with "Rendering 2 of 3".
 */
function Tiles() {
  return (
    <>
      <GalleryCaption caption="Image 4:3">
        <MediaTile aspect="4:3" poster={demoMedia.mug} aria-label="Mug" />
      </GalleryCaption>
      <GalleryCaption caption="As a chat photo: in a task's card">
        <div className="w-45">
          <MediaTile chat aspect="4:3" poster={demoMedia.mug} aria-label="Mug" />
        </div>
      </GalleryCaption>
      <GalleryCaption caption="Edge sheen: point or tab to it">
        <MediaTile sheen aspect="4:3" poster={demoMedia.mug} aria-label="Mug, opens" onClick={doNothing} />
      </GalleryCaption>
      <GalleryCaption caption="Video: play cue + length (hover plays)">
        <MediaTile
          poster={demoMedia.train}
          video={demoMedia.trainClip}
          seconds={5}
          aria-label="Night train, v1"
          onClick={doNothing}
        />
      </GalleryCaption>
      <GalleryCaption caption="Previz">
        <MediaTile
          poster={demoMedia.flyin}
          video={demoMedia.previzClip}
          tag={
            <Chip variant="on-media">
              <PlayIcon aria-hidden size={iconSize.xs} />
              {`Previz · ${formatMediaTime(5)}`}
            </Chip>
          }
        />
      </GalleryCaption>
      <GalleryCaption caption="A row's thumbs, the last with more after it">
        <div className="flex gap-1">
          <Thumb size={36} src={demoMedia.mug} />
          <Thumb size={36} src={demoMedia.mug1x1} more={3} />
        </div>
      </GalleryCaption>
      <GalleryCaption caption="A thumb whose picture is gone keeps its place">
        <Thumb size={36} gone />
      </GalleryCaption>
      <GalleryCaption caption="9:16 stays 9:16" width={128}>
        <MediaTile aspect="9:16" poster={demoMedia.mug9x16} aria-label="Mug, upright" />
      </GalleryCaption>
      <GalleryCaption caption="Not made yet">
        <MediaTile
          aspect="4:3"
          state="empty"
          icon={ImageFileIcon}
          title="Brand board"
          text="Made after you pick a direction"
        />
      </GalleryCaption>
      <GalleryCaption caption="Being made">
        <MediaTile aspect="4:3" state="loading" status="Rendering 2 of 3" progress={0.66} />
      </GalleryCaption>
      <GalleryCaption caption="On its way">
        <MediaTile aspect="4:3" state="loading" />
      </GalleryCaption>
      <GalleryCaption caption="Couldn’t make it">
        <MediaTile
          aspect="4:3"
          state="failed"
          text="The model timed out. Nothing was charged."
          onRetry={doNothing}
        />
      </GalleryCaption>
    </>
  );
}

/**
 * Worked out once and used both in the item's label and in the chip on its picture, so the two
 * cannot differ. It must come before stripGroups, which reads it as the module loads.
 */
const teaserTime = formatMediaTime(5);

/**
 * Ids have to be unique across both groups, because current is one id for the whole strip. The
 * picture helper can be called here although it is defined further down, since function
 * declarations are hoisted. The "t2" item is disabled and shows a queued glyph in place of a
 * picture.
 */
const stripGroups = [
  {
    label: "Images",
    items: [
      { id: "hero", label: "Hero", aspect: "4:3", thumb: picture(demoMedia.mug) },
      { id: "c1", label: "Post", aspect: "1:1", thumb: picture(demoMedia.mug1x1) },
      { id: "c2", label: "Portrait", aspect: "4:5", thumb: picture(demoMedia.mug4x5) },
      { id: "c3", label: "Stories", aspect: "9:16", thumb: picture(demoMedia.mug9x16) },
    ],
  },
  {
    label: "Teaser",
    items: [
      {
        id: "t1",
        label: `Teaser v1, ${teaserTime}`,
        thumb: (
          <>
            {picture(demoMedia.teaser)}
            <span className="absolute right-1 bottom-1">
              <Chip variant="on-media">{teaserTime}</Chip>
            </span>
          </>
        ),
      },
      {
        id: "t2",
        label: "Final, not made yet",
        disabled: true,
        thumb: (
          <span className="grid size-full place-items-center">
            <StateGlyph state="queued" label={false} />
          </span>
        ),
      },
    ],
  },
] as const;

/**
 * The alt text is empty because the strip item already has a label, and a second name would only
 * repeat it. object-cover fills the frame and crops what sticks out: a 4:3 picture in a square
 * frame loses a quarter of its width.
 */
function picture(address: string) {
  return <img src={address} alt="" className="size-full object-cover" />;
}
