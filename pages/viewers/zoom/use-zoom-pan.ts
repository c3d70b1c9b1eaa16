import { useCallback, useRef, useState } from "react";
import { createZoomPan, defaultZoomState, type ZoomPan } from "./zoom-pan.ts";

/** Zooms what lies in `pan`, for as long as that is shown. The element around it is the stage. */
export function useZoomPan() {
  const [zoom, setZoom] = useState<ZoomPan>();
  const [view, setView] = useState(defaultZoomState);
  const engine = useRef<ZoomPan>(undefined);
  const size = useRef<readonly [width: number, height: number]>(undefined);
  const pan = useCallback((node: HTMLElement | null) => {
    if (!node) return undefined;
    const created = createZoomPan(node.parentElement!, node, () => setView(created.view()));
    engine.current = created;
    if (size.current) created.setImage(...size.current);
    setZoom(created);
    return () => {
      created.destroy();
      engine.current = undefined;
      setZoom(undefined);
      setView(defaultZoomState);
    };
  }, []);
  const setImage = useCallback((width: number, height: number) => {
    // Kept, since the size may be known before the engine exists.
    size.current = [width, height];
    engine.current?.setImage(width, height);
  }, []);
  return { zoom, view, pan, setImage };
}
