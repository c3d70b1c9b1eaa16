import { Badge } from "~/pages/ui/badge.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { countOf } from "~/pages/ui/format.ts";
import { HideIcon, iconSize } from "~/pages/ui/icons.tsx";

interface SlideThumbnailProps {
  readonly slide: number;
  readonly hidden: boolean;
  /** How many notes the slide has. */
  readonly notes?: number | undefined;
}

/** Drawn by whoever watches the scroller around it. */
export function SlideThumbnail({ slide, hidden, notes = 0 }: SlideThumbnailProps) {
  return (
    <>
      {hidden && <span className="absolute inset-0 bg-paper" />}
      <canvas
        data-slide={slide}
        aria-hidden
        className={cn("absolute inset-0 size-full", hidden && "opacity-40")}
      />
      {hidden && (
        <span className="absolute inset-0 m-auto grid size-6 place-items-center rounded-full bg-media-scrim text-on-media">
          <HideIcon aria-hidden size={iconSize.sm} />
        </span>
      )}
      {notes > 0 && (
        <Badge tone="solid" aria-label={countOf(notes, "note")} className="absolute end-1 top-1 h-4 px-1.5">
          {notes}
        </Badge>
      )}
    </>
  );
}
