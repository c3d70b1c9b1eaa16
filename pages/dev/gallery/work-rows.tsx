/*
 * Shows plain list rows beside rows with a checkbox. The plain ones are buttons without handlers,
 * there to show a bare row, a current row with a second line, and a label too long for its width.
 * The checkable ones are drawn from a fixed list, and their ticks live in one array of keys.
 */
import { useState } from "react";
import { iconSize, IdeaIcon, ImageFileIcon, VideoIcon } from "~/pages/ui/icons.tsx";
import { CheckRow, ListRowMeta, ListRowText, listRowVariants } from "~/pages/ui/rows.tsx";
import { Thumb } from "~/pages/ui/thumb.tsx";
import { demoMedia } from "./demo-media.ts";
import { GallerySection } from "./frame.tsx";

/**
 * The key serves both React and the checked array, so it must be unique. Each range spans 48
 * seconds, as 12:04 to 12:52 does, which is why the rows can share the fixed text "0:48".
 */
const chapters = [
  { key: "a", title: "Why we throw by hand", range: "12:04 to 12:52", poster: demoMedia.filmV1 },
  { key: "b", title: "The glaze that almost failed", range: "18:30 to 19:18", poster: demoMedia.filmV2 },
  { key: "c", title: "What a cup is for", range: "31:10 to 31:58", poster: demoMedia.flyin },
];

export function GalleryWorkRows() {
  // Holds keys in the order they were ticked: from a and b, unticking a leaves b, and ticking it
  // again gives b, a. Each change builds a new array, since React skips an update that hands back
  // the same one.
  const [checked, setChecked] = useState<readonly string[]>(["a", "b"]);
  return (
    <GallerySection name="Rows, and rows you check" className="items-start">
      <div className="w-70">
        <button type="button" className={listRowVariants()}>
          <VideoIcon size={iconSize.md} />
          <ListRowText>Zumo in 15 seconds</ListRowText>
          <ListRowMeta>Oct 20</ListRowMeta>
        </button>
        <button type="button" aria-current className={listRowVariants()}>
          <ImageFileIcon size={iconSize.md} />
          <ListRowText detail="3 stills">Night train fight</ListRowText>
          <ListRowMeta>Oct 20</ListRowMeta>
        </button>
        <button type="button" className={listRowVariants()}>
          <IdeaIcon size={iconSize.md} />
          <ListRowText>A label long enough to need cutting at the row’s end</ListRowText>
        </button>
      </div>
      <div className="w-90 rounded-xl bg-fill p-2">
        {chapters.map(({ key, title, range, poster }) => (
          <CheckRow
            key={key}
            twoLine
            checked={checked.includes(key)}
            onCheckedChange={(next) =>
              setChecked(next ? [...checked, key] : checked.filter((other) => other !== key))
            }
          >
            <Thumb src={poster} size={32} wide />
            <ListRowText detail={range}>{title}</ListRowText>
            <ListRowMeta>0:48</ListRowMeta>
          </CheckRow>
        ))}
      </div>
    </GallerySection>
  );
}
