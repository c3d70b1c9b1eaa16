import { useEffect, useEffectEvent, useLayoutEffect, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import type { PlayheadClock } from "../playhead-clock.ts";
import { insetStart, mostZoom, pixelsPerSecond } from "./geometry.ts";

interface TimelineZoomOptions {
  readonly viewport: HTMLElement | null;
  /** Stands at the start of the viewport, whose other content scrolls under it. */
  readonly labels: HTMLElement | null;
  readonly duration: number;
  readonly clock: PlayheadClock;
  readonly isPlaying: boolean;
  /** Where the piece stands while it doesn't play. */
  readonly seconds: number;
}

interface Anchor {
  readonly seconds: number;
  /** From the left edge of what is in view. */
  readonly x: number;
}

const wheelRate = 0.01;
const followRoom = 40;

/** How large the timeline is drawn. What the person looks at stays where it is. */
export function useTimelineZoom(options: TimelineZoomOptions) {
  const { viewport, labels, duration, clock, isPlaying, seconds } = options;
  const [width, setWidth] = useState(0);
  const [view, setView] = useState({ zoom: 1, left: 0 });
  const { zoom } = view;
  const scale = pixelsPerSecond(width, zoom, duration);
  useEffect(() => {
    if (!viewport || !labels) return undefined;
    const sizes = new ResizeObserver(() => setWidth(viewport.clientWidth - labels.offsetWidth));
    sizes.observe(viewport);
    sizes.observe(labels);
    return () => sizes.disconnect();
  }, [viewport, labels]);

  // The content can be scrolled there only once it has its new width.
  useLayoutEffect(() => {
    // Also to the same place again, which the person may have left since.
    viewport?.scroll({ left: view.left });
  }, [viewport, view]);
  const zoomTo = (wanted: number, anchor?: Anchor): void => {
    const next = clamp(wanted, 1, mostZoom);
    if (!viewport || width === 0 || next === zoom) return;
    const at = anchor?.seconds ?? clock.at();
    const place = insetStart + at * scale - viewport.scrollLeft;
    const x = anchor?.x ?? (place >= 0 && place <= width ? place : width / 2);
    setView({ zoom: next, left: insetStart + at * pixelsPerSecond(width, next, duration) - x });
  };

  const onWheel = useEffectEvent((event: WheelEvent) => {
    // A pinch arrives as a wheel with this key held.
    if (!labels || !viewport || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    const x = event.clientX - viewport.getBoundingClientRect().left - labels.offsetWidth;
    const at = clamp((viewport.scrollLeft + x - insetStart) / scale, 0, duration);
    zoomTo(zoom * Math.exp(-wheelRate * event.deltaY), { seconds: at, x });
  });
  useEffect(() => {
    if (!viewport) return undefined;
    viewport.addEventListener("wheel", onWheel, { passive: false });
    return () => viewport.removeEventListener("wheel", onWheel);
  }, [viewport]);

  const keepInView = useEffectEvent((at: number) => {
    if (!viewport || zoom === 1) return;
    const x = insetStart + at * scale;
    const { scrollLeft } = viewport;
    if (x < scrollLeft || x > scrollLeft + width - followRoom) viewport.scroll({ left: x - followRoom });
  });
  useEffect(() => clock.follow(keepInView), [clock]);
  useEffect(() => {
    if (!isPlaying) keepInView(seconds);
  }, [isPlaying, seconds]);
  return { width, zoom, scale, zoomTo };
}
