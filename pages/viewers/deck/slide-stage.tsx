import { type PointerEvent, type ReactNode, type Ref, type RefObject, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { drawnText } from "~/pages/ui/drawn-text.ts";
import { type SlideDeck, useSlideText } from "./slide-deck.ts";
import { useSlideCanvas } from "./slide-pictures.ts";

interface SlideStageProps {
  readonly ref: Ref<HTMLDivElement>;
  readonly deck: SlideDeck;
  readonly slide: number;
  readonly label: string;
  readonly filmstrip: RefObject<HTMLElement | null>;
  readonly isPresenting: boolean;
  /** The notes of the slide; nothing while they aren't asked for. */
  readonly notes: string | undefined;
  readonly onStep: (step: 1 | -1) => void;
  /** Lies over the slide, and takes what pointers do there. */
  readonly overlay?: ReactNode;
}

const swipeDistance = 40;

/** One slide, as large as there is room; it fills the screen when it is presented. */
export function SlideStage(props: SlideStageProps) {
  const { ref, deck, slide, label, filmstrip, isPresenting, notes, onStep, overlay } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const touch = useRef<{ readonly x: number; readonly y: number }>(undefined);
  const isWaiting = useSlideCanvas(canvas, deck, slide, filmstrip);
  const text = useSlideText(deck, slide);

  const onPointerUp = ({ clientX, clientY }: PointerEvent) => {
    if (!touch.current) return;
    const [x, y] = [clientX - touch.current.x, clientY - touch.current.y];
    touch.current = undefined;
    if (Math.abs(x) >= swipeDistance && Math.abs(x) > 1.5 * Math.abs(y)) onStep(x < 0 ? 1 : -1);
  };
  return (
    <div
      ref={ref}
      role="group"
      aria-roledescription="slide"
      aria-label={label}
      tabIndex={-1}
      onPointerDown={({ pointerType, clientX, clientY }) => {
        touch.current = pointerType === "touch" && !overlay ? { x: clientX, y: clientY } : undefined;
      }}
      onPointerUp={onPointerUp}
      onPointerCancel={() => {
        touch.current = undefined;
      }}
      className={cn(
        "relative flex min-h-0 flex-1 touch-pan-y flex-col outline-none",
        isPresenting && "bg-paper-black",
      )}
    >
      <div className={cn("min-h-0 flex-1", !isPresenting && "p-4 pb-0")}>
        <div className="@container-size grid size-full place-items-center">
          <div
            style={{ aspectRatio: deck.ratio, width: `min(100cqw, ${deck.ratio} * 100cqh)` }}
            className="relative"
          >
            <canvas
              ref={canvas}
              aria-hidden
              aria-busy={isWaiting}
              className={cn(
                "block size-full bg-paper transition-opacity",
                !isPresenting && "rounded-sm shadow-ui-card",
                // Dims only after a while, so that a short wait doesn't flicker.
                isWaiting && "opacity-70 delay-150",
              )}
            />
            {overlay}
          </div>
        </div>
      </div>
      <p className="sr-only">{text}</p>
      {notes !== undefined && (
        <section
          aria-label="Speaker notes"
          data-speaker-notes=""
          // Keys can scroll it.
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
          tabIndex={0}
          className="mx-4 mt-4 max-h-1/3 shrink-0 overflow-y-auto rounded-xl bg-raised px-4 py-3 text-sm whitespace-pre-wrap shadow-ui-card"
        >
          {drawnText(notes) || <span className="text-fg-tertiary">No speaker notes on this slide</span>}
        </section>
      )}
      {isPresenting && (
        <>
          <button
            type="button"
            aria-label="Next slide"
            tabIndex={-1}
            onClick={() => onStep(1)}
            className="absolute inset-0 cursor-default"
          />
          <span className="pointer-events-none absolute right-4 bottom-3 text-xs text-on-media/60 tabular-nums">
            {slide} / {deck.count}
          </span>
        </>
      )}
    </div>
  );
}
