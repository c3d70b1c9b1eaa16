import { type ReactNode, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { formatDuration } from "~/pages/ui/format.ts";
import { MediaFailedGlyph } from "~/pages/ui/media-failed-glyph.tsx";
import { PlayIcon } from "~/pages/ui/icons.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { type Aspect, aspectCss, chatAspect } from "./aspect.ts";
import { useHoverPlay } from "./hover-play.ts";

interface MediaTileProps {
  readonly kind?: "image" | "video";
  readonly aspect?: Aspect;
  /** The picture's address. */
  readonly poster?: string | undefined;
  /** Shows until the poster has loaded. */
  readonly placeholder?: string | undefined;
  readonly video?: string | undefined;
  readonly seconds?: number | undefined;
  /** In the lower left corner, in place of a video's length. */
  readonly tag?: ReactNode;
  /** In the upper right corner. */
  readonly corner?: ReactNode;
  readonly state?: "ready" | "loading" | "failed";
  /** Why there is nothing to see. */
  readonly text?: string | undefined;
  /** It stands in a chat, which very long shapes would tear apart. */
  readonly chat?: boolean;
  readonly "aria-label"?: string;
  /** Takes the button that covers the tile. */
  readonly onClick?: ((button: HTMLElement) => void) | undefined;
  readonly className?: string;
}

/** A picture, or a video that plays while it is pointed at. */
export function MediaTile(props: MediaTileProps) {
  const { aspect = "16:9", poster, placeholder, video, seconds, tag, corner, text, chat = false } = props;
  const {
    kind = video ? "video" : "image",
    state = "ready",
    "aria-label": label,
    onClick,
    className,
  } = props;
  const [loaded, setLoaded] = useState("");
  const shape = chat ? chatAspect(aspect) : aspect;
  const fit = shape === aspect ? "object-cover" : "object-contain";
  const layer = "absolute inset-0 size-full";
  const isLoading = state === "loading";
  const play = useHoverPlay(state === "ready" ? video : undefined, poster !== undefined);
  const badge = tag ?? (kind === "video" && state === "ready" && <VideoDurationTag seconds={seconds} />);
  return (
    <div
      data-kind={kind}
      data-state={state}
      aria-label={onClick ? undefined : label}
      role={onClick || !label ? undefined : "img"}
      style={{ aspectRatio: aspectCss(shape) }}
      className={cn(
        "relative overflow-hidden bg-fill",
        chat ? "rounded-2xl" : "rounded-lg",
        isLoading && "shimmer",
        className,
      )}
      {...play.listeners}
    >
      {placeholder && loaded !== poster && (
        <img src={placeholder} alt="" className={cn(layer, "object-cover")} />
      )}
      {poster && !isLoading && (
        <img
          src={poster}
          alt=""
          loading="lazy"
          decoding="async"
          onLoad={() => setLoaded(poster)}
          className={cn(layer, fit)}
        />
      )}
      {video && state === "ready" && (
        <video
          ref={play.ref}
          aria-hidden
          loop
          muted
          playsInline
          preload={poster ? "none" : "metadata"}
          className={cn(layer, fit, poster && "opacity-0 data-playing:opacity-100")}
        />
      )}
      {isLoading && (
        <span className="absolute inset-0 grid place-items-center">
          <StateGlyph state="working" label={false} />
        </span>
      )}
      {state === "failed" && (
        <>
          <MediaFailedGlyph />
          {text && <span className="absolute inset-x-2 bottom-3 text-center text-meta">{text}</span>}
        </>
      )}
      {badge && <span className="absolute bottom-2 left-2 flex max-w-[calc(100%-16px)]">{badge}</span>}
      {corner && <span className="absolute top-2 right-2">{corner}</span>}
      <span aria-hidden className="absolute inset-0 rounded-[inherit] shadow-ui-media-edge" />
      {onClick && (
        <button
          type="button"
          aria-label={label}
          onClick={({ currentTarget }) => onClick(currentTarget)}
          className="absolute inset-0 rounded-[inherit]"
        />
      )}
    </div>
  );
}

function VideoDurationTag({ seconds }: { readonly seconds: number | undefined }) {
  return (
    <span className="flex h-5 items-center gap-1 rounded-full bg-media-scrim px-2 text-xs font-medium text-on-media tabular-nums">
      <PlayIcon aria-hidden size={12} />
      {seconds !== undefined && seconds > 0 && formatDuration(seconds)}
    </span>
  );
}
