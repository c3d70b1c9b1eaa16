import { useEffect, useEffectEvent, useState } from "react";
import type { ViewerImage } from "./viewer-media.ts";

export interface ShownPicture {
  readonly src: string;
  readonly item: string;
  readonly width: number;
  readonly height: number;
  /** Its place among the stand-ins; none for the picture itself. */
  readonly standIn?: number;
}

/** The best picture of an image that is ready to be drawn. Until then, the one before stays. */
export function useShownPicture(media: ViewerImage | undefined): ShownPicture | undefined {
  const [shown, setShown] = useState<ShownPicture>();
  const { src = "", item = "", width, height, standIns } = media ?? {};
  const onError = useEffectEvent(() => media?.onError());
  const onLoad = useEffectEvent(() => media?.onLoad?.());

  useEffect(() => {
    if (!src) return undefined;
    let isCurrent = true;
    const image = new Image();
    image.src = src;
    image.decode().then(
      () => {
        if (!isCurrent) return;
        setShown({ src, item, ...sizeOf(image, width, height) });
        onLoad();
      },
      () => {
        if (isCurrent) onError();
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [src, item, width, height]);

  useEffect(() => {
    if (!standIns) return undefined;
    let isCurrent = true;
    const images = standIns.map((url) => {
      const image = new Image();
      image.src = url;
      return image;
    });
    const best = images.findLastIndex((image) => image.complete && image.naturalWidth > 0);
    for (const [standIn, image] of images.entries()) {
      if (standIn < best) continue;
      const show = (): void => {
        if (!isCurrent) return;
        // Laid out at the declared size, so that the picture itself takes exactly its place.
        const size =
          width && height ? { width, height } : { width: image.naturalWidth, height: image.naturalHeight };
        const next = { src: image.src, item, ...size, standIn };
        setShown((before) => (isBetter(next, before) ? next : before));
      };
      // When one of them can't be loaded, the others are still there.
      image.decode().then(show, () => undefined);
    }
    return () => {
      isCurrent = false;
    };
  }, [standIns, item, width, height]);
  return shown;
}

function isBetter(next: ShownPicture, before: ShownPicture | undefined): boolean {
  if (before?.item !== next.item) return true;
  return before.standIn !== undefined && before.standIn < next.standIn!;
}

/** A drawing without a size of its own counts as it is declared. */
function sizeOf({ naturalWidth, naturalHeight }: HTMLImageElement, width = 0, height = 0) {
  return { width: naturalWidth || width || 300, height: naturalHeight || height || 150 };
}
