import { useCallback, useRef, useState } from "react";
import { createZoomPan, defaultZoomState, type ZoomPan } from "./zoom-pan.ts";

/** Zooms the picture in `pan`, for as long as the element around it, `stage`, is shown. */
export function useZoomPan() {
  const [zoom, setZoom] = useState<ZoomPan>();
  const [element, setElement] = useState<HTMLElement>();
  const [view, setView] = useState(defaultZoomState);
  const engine = useRef<ZoomPan>(undefined);
  const pan = useRef<HTMLDivElement>(null);
  const size = useRef<readonly [width: number, height: number]>(undefined);

  const stage = useCallback((node: HTMLElement) => {
    const created = createZoomPan(node, pan.current!, () => setView(created.view()));
    engine.current = created;
    if (size.current) created.setImage(...size.current);
    setZoom(created);
    setElement(node);
    return () => {
      created.destroy();
      engine.current = undefined;
      setZoom(undefined);
      setElement(undefined);
      setView(defaultZoomState);
    };
  }, []);
  const setImage = useCallback((width: number, height: number) => {
    size.current = [width, height];
    engine.current?.setImage(width, height);
  }, []);
  return { zoom, element, view, stage, pan, setImage };
}
