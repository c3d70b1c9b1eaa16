import { HideIcon, iconSize } from "~/pages/ui/icons.tsx";

interface SlideThumbnailProps {
  readonly slide: number;
  readonly hidden: boolean;
}

/** Drawn by whoever watches the scroller around it. */
export function SlideThumbnail({ slide, hidden }: SlideThumbnailProps) {
  return (
    <>
      <canvas data-slide={slide} aria-hidden className="absolute inset-0 size-full" />
      {hidden && (
        <span className="absolute inset-0 grid place-items-center bg-media-scrim/50 text-on-media">
          <HideIcon aria-hidden size={iconSize.md} />
        </span>
      )}
    </>
  );
}
