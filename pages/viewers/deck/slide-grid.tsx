import { useLayoutEffect, useRef } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { slideLabel, type SlideDeck } from "./slide-deck.ts";
import { SlideThumbnail } from "./slide-thumbnail.tsx";
import { useThumbnails } from "./slide-thumbnails.ts";

interface SlideGridProps {
  readonly deck: SlideDeck;
  readonly current: number;
  readonly isHidden: (slide: number) => boolean;
  readonly noted: ReadonlyMap<number, number> | undefined;
  readonly onOpen: (slide: number) => void;
}

/** All slides at once. */
export function SlideGrid({ deck, current, isHidden, noted, onOpen }: SlideGridProps) {
  const scroller = useRef<HTMLDivElement>(null);
  useThumbnails(scroller, deck, "400px 0px", false);
  useLayoutEffect(() => {
    const tile = scroller.current?.querySelectorAll("button")[current - 1];
    if (scroller.current?.contains(document.activeElement)) tile?.focus({ preventScroll: true });
    tile?.scrollIntoView({ block: "nearest" });
  }, [current]);
  return (
    <div
      ref={scroller}
      className="grid min-h-0 flex-1 grid-cols-[repeat(auto-fill,minmax(148px,1fr))] content-start gap-4 overflow-y-auto p-4"
    >
      {Array.from({ length: deck.count }, (_, index) => {
        const slide = index + 1;
        const title = deck.titles[index];
        const hidden = isHidden(slide);
        return (
          <button
            key={slide}
            type="button"
            aria-label={slideLabel(slide, { title, hidden })}
            aria-current={slide === current || undefined}
            onClick={() => onOpen(slide)}
            className="group/tile min-w-0 rounded-lg text-start text-xs"
          >
            <span
              style={{ aspectRatio: deck.ratio }}
              className={cn(
                "relative block overflow-hidden rounded-lg bg-paper shadow-ui-card",
                slide === current && "outline-2 outline-offset-2 outline-accent",
              )}
            >
              <SlideThumbnail slide={slide} hidden={hidden} notes={noted?.get(slide)} />
            </span>
            <span className="mt-2 flex gap-1.5 px-0.5">
              <span className="text-fg-tertiary tabular-nums">{slide}</span>
              <span className="truncate">{title}</span>
            </span>
          </button>
        );
      })}
    </div>
  );
}
