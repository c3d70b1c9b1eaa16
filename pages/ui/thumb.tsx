import { cn } from "./class-names.ts";
import { iconSize, MediaMissingIcon } from "./icons.tsx";

const boxes = {
  24: ["size-6", "h-6 w-[43px]"],
  32: ["size-8", "h-8 w-[57px]"],
  36: ["size-9", "h-9 w-16"],
  40: ["size-10", "h-10 w-18"],
} as const;

interface ThumbProps {
  readonly src?: string | undefined;
  readonly size?: keyof typeof boxes;
  readonly wide?: boolean;
  readonly loading?: boolean;
  /** The picture is lost, but keeps its place. */
  readonly gone?: boolean;
  /** How many more there are than are shown. */
  readonly more?: number | undefined;
  readonly onError?: () => void;
  readonly className?: string | undefined;
}

/** A small picture of a file or a version. */
export function Thumb({
  src,
  size = 24,
  wide = false,
  loading = false,
  gone = false,
  more,
  onError,
  className,
}: ThumbProps) {
  return (
    <span
      className={cn(
        "relative grid shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-lg bg-fill",
        boxes[size][wide ? 1 : 0],
        loading && !gone && "shimmer",
        className,
      )}
    >
      {gone ? (
        <MediaMissingIcon aria-hidden size={iconSize.sm} className="text-fg-tertiary" />
      ) : (
        src &&
        !loading && (
          <img src={src} alt="" loading="lazy" className="size-full object-cover" onError={onError} />
        )
      )}
      <span aria-hidden className="absolute inset-0 rounded-lg shadow-ui-media-edge" />
      {more !== undefined && <MoreOverlay count={more} />}
    </span>
  );
}

/** "+3" over the last picture of a row. */
function MoreOverlay({ count }: { readonly count: number }) {
  return (
    <span className="absolute inset-0 grid place-items-center rounded-[inherit] bg-media-scrim text-xs font-medium text-on-media tabular-nums">
      +{count}
    </span>
  );
}
