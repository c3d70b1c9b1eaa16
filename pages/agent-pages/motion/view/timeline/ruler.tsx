/*
 * Draws ticks and labels on a canvas as wide as the view, which stays in place while the timeline
 * scrolls under it. RulerCanvas redraws on scroll, on a change of size or scale, and when `cover`
 * is called through the handle; the last goes through refs and causes no render. drawRuler then
 * works from pixels counted from the start of the piece, subtracting the left edge of the view to
 * get canvas positions.
 */
import { type Ref, useEffect, useImperativeHandle, useRef } from "react";
import { useColorScheme } from "~/pages/base/theme.ts";
import { resolveCssColor } from "~/pages/ui/css-color.ts";
import { insetStart, rulerLabel, rulerSteps } from "./geometry.ts";

export interface RulerHandle {
  /** Fades the labels under something, in pixels from the start of the piece; nothing fades none. */
  readonly cover: (from?: number, to?: number) => void;
}

interface RulerProps {
  readonly ref: Ref<RulerHandle>;
  readonly viewport: HTMLElement | null;
  readonly width: number;
  readonly scale: number;
  readonly duration: number;
}

const height = 24;
const labelOverhang = 60;
const tall = 8;
const short = 4;
const fadedLabel = 0.15;

/** The times along the timeline. Only what is in view is drawn, whatever the zoom. */
export function Ruler(props: RulerProps) {
  // The colours are read once, so another scheme starts anew.
  return <RulerCanvas key={useColorScheme()} {...props} />;
}

function RulerCanvas({ ref, viewport, width, scale, duration }: RulerProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const covered = useRef<Drawn["covered"]>(undefined);
  const redraw = useRef<() => void>(undefined);
  // The handle is made once and reaches the current drawing through `redraw`, so it stays valid
  // when the scale changes.
  useImperativeHandle(
    ref,
    () => ({
      cover(from, to) {
        // Lets callers repeat the same range without causing another drawing.
        if (covered.current?.from === from && covered.current?.to === to) return;
        covered.current = from === undefined || to === undefined ? undefined : { from, to };
        redraw.current?.();
      },
    }),
    [],
  );
  useEffect(() => {
    if (!viewport || width === 0 || scale === 0) return undefined;
    const element = canvas.current!;
    const colours = {
      tick: resolveCssColor(element.parentElement!, "--ui-line-strong"),
      label: resolveCssColor(element.parentElement!, "--ui-fg-tertiary"),
    };
    // Reads the scroll position and the covered range when it runs, so one late drawing shows the
    // latest of both. Unscrolled, `from` is −10 and time zero lands 10 pixels in.
    const draw = (): void =>
      drawRuler(element, {
        width,
        scale,
        duration,
        from: viewport.scrollLeft - insetStart,
        covered: covered.current,
        colours,
      });
    draw();
    let request = 0;
    // Replaces a waiting request, so many scroll events in one frame draw once.
    const drawSoon = (): void => {
      cancelAnimationFrame(request);
      request = requestAnimationFrame(draw);
    };
    redraw.current = drawSoon;
    viewport.addEventListener("scroll", drawSoon, { passive: true });
    // Drops a waiting frame too, which would otherwise draw with the old scale.
    return () => {
      cancelAnimationFrame(request);
      viewport.removeEventListener("scroll", drawSoon);
    };
  }, [viewport, width, scale, duration]);
  return (
    <canvas
      ref={canvas}
      aria-hidden
      data-ruler=""
      className="sticky top-0 left-9 z-3 block h-6 bg-panel @max-[520px]:left-0"
      style={{ width }}
    />
  );
}

interface Drawn {
  readonly width: number;
  readonly scale: number;
  readonly duration: number;
  /** The left edge, in pixels from the start of the piece. */
  readonly from: number;
  /** Where the labels are faded. */
  readonly covered: { readonly from: number; readonly to: number } | undefined;
  readonly colours: { readonly tick: string; readonly label: string };
}

function drawRuler(
  canvas: HTMLCanvasElement,
  { width, scale, duration, from, covered, colours }: Drawn,
): void {
  const density = window.devicePixelRatio || 1;
  // Setting the size clears the canvas and resets its state, so the scaling below does not add up
  // between drawings.
  canvas.width = Math.round(width * density);
  canvas.height = height * density;
  const context = canvas.getContext("2d")!;
  context.scale(density, density);
  const { label, tick } = rulerSteps(scale);
  // Stops at the end of the piece or at the right edge, whichever comes first.
  const last = Math.min(Math.ceil(duration / tick + 1e-6), Math.ceil((from + width) / scale / tick));
  context.fillStyle = colours.tick;
  for (let index = Math.max(0, Math.floor(from / scale / tick)); index <= last; index += 1) {
    // Whole where a label belongs: with labels each second and ticks of 0.25, index 4 gives 1 and
    // is tall, index 3 gives 0.75 and is short. The tolerance absorbs rounding in steps such as
    // 1/30.
    const turns = (index * tick) / label;
    const length = Math.abs(turns - Math.round(turns)) < 1e-6 ? tall : short;
    context.fillRect(Math.round(index * tick * scale - from), height - length, 1, length);
  }
  context.fillStyle = colours.label;
  context.font = `500 11px ${getComputedStyle(canvas).fontFamily}`;
  context.textBaseline = "top";
  // Begins up to 60 pixels left of the view, since a centred label can reach into it from outside.
  const first = Math.max(0, Math.ceil((from - labelOverhang) / scale / label));
  for (let index = first; index * label <= duration + 1e-6; index += 1) {
    const x = index * label * scale - from;
    if (x > width) break;
    const text = rulerLabel(index * label, label);
    const length = context.measureText(text).width;
    // The first label stands right of its tick instead of centred on it, so it does not run out to
    // the left.
    const left = index === 0 ? x + 2 : x - length / 2;
    // Compares in pixels from the start of the piece, as `covered` is given; labels that only
    // touch the range stay clear.
    const isCovered = covered && left + from < covered.to && left + length + from > covered.from;
    context.globalAlpha = isCovered ? fadedLabel : 1;
    context.fillText(text, left, 3);
  }
}
