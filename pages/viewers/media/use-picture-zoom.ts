import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { useZoomPan } from "../zoom/use-zoom-pan.ts";
import type { ZoomPan } from "../zoom/zoom-pan.ts";
import { usePictureLook } from "./picture-look.ts";
import { type ShownPicture, useShownPicture } from "./use-shown-picture.ts";
import type { ViewerImage } from "./viewer-media.ts";

export type ZoomAction = "in" | "out" | "fit" | "actual";

/** An image as far as it has loaded, turned and zoomed as the person likes. */
export function usePictureZoom(image: ViewerImage | undefined) {
  const percent = useRef<HTMLButtonElement>(null);
  const [look, changeLook] = usePictureLook();
  const { zoom, view, pan, setImage } = useZoomPan();
  const shown = useShownPicture(image);
  const picture = image && shown?.item === image.item ? shown : undefined;
  const { width = 0, height = 0 } = picture ?? {};
  const isSideways = look.turns % 2 === 1;
  useLayoutEffect(() => {
    if (width && height) setImage(isSideways ? height : width, isSideways ? width : height);
  }, [width, height, isSideways, setImage]);

  function change(action: ZoomAction): void {
    if (!picture || !zoom) return;
    if (action === "fit") zoom.fit();
    else if (action === "actual") zoom.actual();
    else if (!zoom.step(action === "in" ? 1 : -1)) shake(percent.current);
  }
  const hint = useLowerResolutionHint(picture, zoom);
  return { picture, look, changeLook, zoom, view, pan, percent, change, hint };
}

const hintMs = 2200;
const noHint = { src: "", text: "" };

/** Says so when a picture gives way to a smaller one while it is looked at closely. */
function useLowerResolutionHint(picture: ShownPicture | undefined, zoom: ZoomPan | undefined): string {
  const [hint, setHint] = useState(noHint);
  const last = useRef({ src: "", width: 0 });
  const { src = "", width = 0, standIn } = picture ?? {};
  useEffect(() => {
    if (!src || standIn !== undefined || src === last.current.src) return;
    const isSmaller = last.current.width > width;
    last.current = { src, width };
    const { percent = 0 } = zoom?.view() ?? {};
    if (isSmaller && percent > 100) setHint({ src, text: `${percent}% · lower resolution` });
  }, [src, width, standIn, zoom]);
  useEffect(() => {
    if (hint === noHint) return undefined;
    const timer = setTimeout(() => setHint(noHint), hintMs);
    return () => clearTimeout(timer);
  }, [hint]);
  return hint.src === src ? hint.text : "";
}

/** Says that there is no further step. */
function shake(button: HTMLElement | null): void {
  button?.animate({ translate: ["0", "-3px", "3px", "0"] }, { duration: prefersReducedMotion() ? 0 : 180 });
}
