import { useState } from "react";
import { botLooks } from "~/pages/base/look-media.ts";
import { Filmstrip } from "~/pages/files/media-pieces/filmstrip.tsx";
import { MediaScrimButton } from "~/pages/files/media-pieces/media-scrim-button.tsx";
import { MediaTile } from "~/pages/files/media-pieces/media-tile.tsx";
import { DownloadIcon, ImageFileIcon } from "~/pages/ui/icons.tsx";
import { toast } from "~/pages/ui/toast.tsx";
import { GallerySection } from "./frame.tsx";

const [first, ...others] = botLooks;
const press = (): void => void toast("Pressed");

/** Tiles of pictures and videos in every state, and the strip that goes through them. */
export function GalleryMedia() {
  const [current, setCurrent] = useState(first!.id);
  return (
    <>
      <GallerySection name="Media tiles" className="items-start *:w-60">
        <MediaTile aspect="4:3" poster={first!.image} aria-label="A picture" />
        <MediaTile
          poster={first!.image}
          video={first!.clip}
          seconds={5}
          aria-label="A video that plays while it is pointed at"
          onClick={press}
          actions={
            <MediaScrimButton label="Download" onClick={press}>
              <DownloadIcon />
            </MediaScrimButton>
          }
        />
        <MediaTile
          aspect="4:3"
          state="empty"
          icon={ImageFileIcon}
          title="Brand board"
          text="Made after you pick a direction"
        />
        <MediaTile aspect="4:3" state="loading" status="Rendering 2 of 3" progress={0.66} />
        <MediaTile aspect="4:3" state="loading" />
        <MediaTile
          aspect="4:3"
          state="failed"
          text="The model timed out. Nothing was charged."
          onRetry={press}
        />
      </GallerySection>
      <GallerySection name="Filmstrip" className="block">
        <Filmstrip
          aria-label="Looks"
          current={current}
          onSelect={setCurrent}
          groups={[
            { label: "First", items: [first!].map(stripItem) },
            { label: "Others", items: others.map(stripItem) },
          ]}
        />
      </GallerySection>
    </>
  );
}

function stripItem({ id, name, image }: (typeof botLooks)[number]) {
  return {
    id,
    label: name,
    aspect: "1:1" as const,
    thumb: <img src={image} alt="" className="size-full object-cover" />,
  };
}
