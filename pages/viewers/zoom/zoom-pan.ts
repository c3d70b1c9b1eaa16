import { clamp } from "~/pages/base/clamp.ts";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { followPointers } from "./pan-pointers.ts";
import {
  fitZoom,
  isSameZoom,
  largestZoom,
  limitZoom,
  nextZoom,
  smallestZoom,
  type ZoomMode,
  zoomMode,
  zoomPercent,
  type ZoomRoom,
} from "./zoom-range.ts";
import type { Point, ZoomSurface } from "./zoom-surface.ts";
import { followZoomWheel } from "./zoom-wheel.ts";

/** What the toolbar shows. */
interface ZoomState {
  readonly percent: number;
  /** It can't get smaller, or larger. */
  readonly min: boolean;
  readonly max: boolean;
  /** The picture is larger than its room. */
  readonly pannable: boolean;
}

export const defaultZoomState: ZoomState = { percent: 100, min: true, max: false, pannable: false };

const animationMs = 200;
const pixelatedFrom = 3;

export type ZoomPan = ReturnType<typeof createZoomPan>;

/**
 * Zooms and scrolls a picture inside `pan`, which lies in `stage`. The stage carries what the stylesheet needs:
 * the picture's size and where the scrollbars stand.
 */
export function createZoomPan(stage: HTMLElement, pan: HTMLElement, onChange: () => void) {
  let width = 0;
  let height = 0;
  let zoom = 1;
  let density = window.devicePixelRatio || 1;
  let mode: ZoomMode = "fit";
  let isEnabled = true;
  let animation: { readonly frame: number; readonly target: number } | undefined;
  let state = defaultZoomState;
  /** The picture's point in the middle of the view, and the view's size when it was read. */
  let center: Point = { x: 0, y: 0 };
  let seen = { width: pan.clientWidth, height: pan.clientHeight };

  const room = (): ZoomRoom => ({
    width,
    height,
    roomWidth: Math.max(1, pan.clientWidth),
    roomHeight: Math.max(1, pan.clientHeight),
    density,
  });
  const middle = (): Point => ({ x: pan.clientWidth / 2, y: pan.clientHeight / 2 });
  const margins = (): Point => ({
    x: Math.max(0, (pan.clientWidth - width * zoom) / 2),
    y: Math.max(0, (pan.clientHeight - height * zoom) / 2),
  });
  const isPannable = (): boolean =>
    width * zoom > pan.clientWidth + 0.5 || height * zoom > pan.clientHeight + 0.5;

  function pointAt({ x, y }: Point): Point {
    const margin = margins();
    return { x: (pan.scrollLeft + x - margin.x) / zoom, y: (pan.scrollTop + y - margin.y) / zoom };
  }

  function publish(): void {
    // During an animation, the toolbar shows the zoom that it leads to.
    const shown = animation?.target ?? zoom;
    const next: ZoomState = {
      percent: zoomPercent(room(), shown),
      min: shown <= smallestZoom(room()) * 1.001,
      max: shown >= largestZoom(room()) * 0.999,
      pannable: isPannable(),
    };
    if ((Object.keys(next) as (keyof ZoomState)[]).every((key) => next[key] === state[key])) return;
    state = next;
    onChange();
  }

  function draw(): void {
    stage.style.setProperty("--zoom", `${zoom}`);
    stage.style.setProperty("--frame-width", `${width * zoom}px`);
    stage.style.setProperty("--frame-height", `${height * zoom}px`);
    stage.toggleAttribute("data-pannable", isPannable());
    stage.toggleAttribute("data-pixels", zoom * density >= pixelatedFrom);
    drawScrollbars();
    publish();
  }

  function drawScrollbars(): void {
    const { scrollWidth, scrollHeight, clientWidth, clientHeight, scrollLeft, scrollTop } = pan;
    stage.toggleAttribute("data-overflow-x", scrollWidth > clientWidth + 0.5);
    stage.toggleAttribute("data-overflow-y", scrollHeight > clientHeight + 0.5);
    stage.style.setProperty("--scroll-x", `${scrollLeft / scrollWidth || 0}`);
    stage.style.setProperty("--scroll-w", `${clientWidth / scrollWidth || 1}`);
    stage.style.setProperty("--scroll-y", `${scrollTop / scrollHeight || 0}`);
    stage.style.setProperty("--scroll-h", `${clientHeight / scrollHeight || 1}`);
  }

  function readCenter(): void {
    center = pointAt(middle());
  }

  function zoomAbout(wanted: number, point: Point, position: Point): void {
    zoom = limitZoom(room(), wanted);
    mode = zoomMode(room(), zoom);
    draw();
    const margin = margins();
    pan.scrollLeft = point.x * zoom + margin.x - position.x;
    pan.scrollTop = point.y * zoom + margin.y - position.y;
    readCenter();
  }

  function showWhole(): void {
    zoom = fitZoom(room());
    mode = "fit";
    draw();
    pan.scrollLeft = 0;
    pan.scrollTop = 0;
    readCenter();
  }

  function halt(): void {
    if (!animation) return;
    cancelAnimationFrame(animation.frame);
    animation = undefined;
    publish();
  }

  function animateTo(target: number): void {
    const from = zoom;
    const point = pointAt(middle());
    halt();
    const finish = (): void =>
      zoomMode(room(), target) === "fit" ? showWhole() : zoomAbout(target, point, middle());
    if (prefersReducedMotion() || isSameZoom(target, from)) {
      finish();
      return;
    }
    const startedAt = performance.now();
    const step = (now: number): void => {
      const progress = clamp((now - startedAt) / animationMs, 0, 1);
      if (progress === 1) {
        animation = undefined;
        finish();
        return;
      }
      animation = { target, frame: requestAnimationFrame(step) };
      zoomAbout(from * (target / from) ** (1 - (1 - progress) ** 3), point, middle());
    };
    animation = { target, frame: requestAnimationFrame(step) };
    publish();
  }

  function onResize(): void {
    const next = { width: pan.clientWidth, height: pan.clientHeight };
    if (!next.width || !next.height) return;
    if (next.width === seen.width && next.height === seen.height) return;
    seen = next;
    halt();
    if (!width) publish();
    else if (mode === "fit") showWhole();
    else zoomAbout(zoom, center, middle());
  }

  function onScroll(): void {
    drawScrollbars();
    // While the view changes its size, the middle it had is the one to keep.
    if (pan.clientWidth === seen.width && pan.clientHeight === seen.height) readCenter();
  }

  const stopDensity = followDensity((next) => {
    halt();
    density = next;
    if (!width) publish();
    else if (mode === "actual") zoomAbout(1 / density, pointAt(middle()), middle());
    else if (mode === "fit") showWhole();
    else publish();
  });
  const surface: ZoomSurface = {
    stage,
    pan,
    isReady: () => isEnabled && width > 0,
    isPannable,
    zoom: () => zoom,
    halt,
    pointAt,
    zoomAbout,
  };
  const pointers = followPointers(surface);
  const stopWheel = followZoomWheel(surface, pointers.count);
  const resizes = new ResizeObserver(onResize);
  resizes.observe(pan);
  pan.addEventListener("scroll", onScroll, { passive: true });

  return {
    view: (): ZoomState => state,
    enable(on: boolean): void {
      isEnabled = on;
      if (!on) halt();
    },
    /** Another resolution of the same picture takes its place at the same size; anything else is fitted. */
    setImage(nextWidth: number, nextHeight: number): void {
      halt();
      const isSameShape = width > 0 && Math.abs(nextWidth / nextHeight - width / height) < 0.01;
      if (!isSameShape) mode = "fit";
      else if (mode !== "fit") zoom *= width / nextWidth;
      width = nextWidth;
      height = nextHeight;
      if (mode === "fit") {
        showWhole();
        return;
      }
      mode = zoomMode(room(), zoom);
      draw();
      readCenter();
    },
    fit(): void {
      if (width) animateTo(fitZoom(room()));
    },
    actual(): void {
      if (width) animateTo(1 / density);
    },
    /** Answers whether there was a step left. */
    step(direction: 1 | -1): boolean {
      const next = width ? nextZoom(room(), animation?.target ?? zoom, direction) : undefined;
      if (next !== undefined) animateTo(next);
      return next !== undefined;
    },
    /** Scrolls by a part of the view. */
    nudge(x: number, y: number, amount: number): void {
      halt();
      pan.scrollLeft -= x * pan.clientWidth * amount;
      pan.scrollTop -= y * pan.clientHeight * amount;
    },
    destroy(): void {
      halt();
      stopDensity();
      pointers.stop();
      stopWheel();
      resizes.disconnect();
      pan.removeEventListener("scroll", onScroll);
    },
  };
}

/** Tells each new number of device pixels per CSS pixel: the window may move to another display. */
function followDensity(onDensity: (density: number) => void): () => void {
  let query: MediaQueryList;
  const watch = (): void => {
    query = window.matchMedia(`(resolution: ${window.devicePixelRatio || 1}dppx)`);
    query.addEventListener("change", change);
  };
  const change = (): void => {
    query.removeEventListener("change", change);
    watch();
    onDensity(window.devicePixelRatio || 1);
  };
  watch();
  return () => query.removeEventListener("change", change);
}
