import { type ComponentType, type ReactNode, useState } from "react";
import { Button } from "../button.tsx";
import { cn } from "../class-names.ts";
import { formatDuration } from "../format.ts";
import { iconSize, PlayIcon } from "../icons.tsx";
import { MediaFailedGlyph } from "../media-failed-glyph.tsx";
import { StateGlyph } from "../state-glyph.tsx";
import { type Aspect, aspectCss, chatAspect } from "./aspect.ts";
import "./edge-sheen.css";
import { useHoverPlay } from "./hover-play.ts";

interface MediaTileProps {
  readonly kind?: "image" | "video";
  readonly aspect?: Aspect;
  /** Whether the picture fills the tile or lies whole in it. */
  readonly fit?: "cover" | "contain";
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
  /** In the upper right corner while the tile is pointed at or has the focus. */
  readonly actions?: ReactNode;
  readonly state?: TileState["state"];
  /** What stands in an empty tile. */
  readonly icon?: TileState["icon"];
  readonly title?: string | undefined;
  /** What happens in a loading tile, and how far it is, from 0 to 1. */
  readonly status?: string | undefined;
  readonly progress?: number | undefined;
  /** Why there is nothing to see. */
  readonly text?: string | undefined;
  readonly onRetry?: (() => void) | undefined;
  /** A light runs around its edge while it is pointed at or has the focus. */
  readonly sheen?: boolean;
  /** It stands in a chat, which very long shapes would tear apart. */
  readonly chat?: boolean;
  readonly "aria-label"?: string;
  /** Takes the button that covers the tile. */
  readonly onClick?: ((button: HTMLElement) => void) | undefined;
  readonly className?: string;
}

/** A picture, or a video that plays while it is pointed at. */
export function MediaTile(props: MediaTileProps) {
  const { aspect = "16:9", poster, placeholder, video, seconds, tag, corner, actions, chat = false } = props;
  const {
    kind = video ? "video" : "image",
    state = "ready",
    "aria-label": label,
    onClick,
    className,
  } = props;
  const [loaded, setLoaded] = useState("");
  const shape = chat ? chatAspect(aspect) : aspect;
  const isWhole = props.fit === "contain" || shape !== aspect;
  const layer = "absolute inset-0 size-full";
  const picture = cn(
    layer,
    isWhole ? "object-contain" : "object-cover",
    onClick && !chat && "transition-[scale] duration-slow group-hover/tile:scale-102",
  );
  const play = useHoverPlay(state === "ready" ? video : undefined, poster !== undefined);
  const badge = tag || (kind === "video" && state === "ready" && <VideoDurationTag seconds={seconds} />);
  return (
    <div
      data-kind={kind}
      data-state={state}
      aria-label={onClick ? undefined : label}
      role={onClick || !label ? undefined : "img"}
      style={{ aspectRatio: aspectCss(shape) }}
      className={cn(
        "group/tile relative overflow-hidden bg-fill",
        chat ? "rounded-2xl" : "rounded-lg",
        state === "loading" && "shimmer",
        className,
      )}
      {...play.listeners}
    >
      {placeholder && state !== "empty" && loaded !== poster && (
        <img src={placeholder} alt="" className={cn(layer, "object-cover")} />
      )}
      {poster && (state === "ready" || state === "failed") && (
        <img
          src={poster}
          alt=""
          loading="lazy"
          decoding="async"
          onLoad={() => setLoaded(poster)}
          className={picture}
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
          className={cn(picture, poster && "opacity-0 data-playing:opacity-100")}
        />
      )}
      <TileStateView {...props} state={state} />
      {badge && state !== "empty" && (
        <span className="absolute bottom-2 left-2 flex max-w-[calc(100%-16px)]">{badge}</span>
      )}
      <span aria-hidden className="absolute inset-0 rounded-[inherit] shadow-ui-media-edge" />
      {props.sheen && <span aria-hidden className="edge-sheen" />}
      {onClick && (
        <button
          type="button"
          aria-label={label}
          onClick={({ currentTarget }) => onClick(currentTarget)}
          className="absolute inset-0 rounded-[inherit]"
        />
      )}
      <span className="absolute top-2 right-2 flex gap-1">
        {actions && (
          <span className="flex gap-1 transition-opacity pointer-fine:opacity-0 pointer-fine:group-focus-within/tile:opacity-100 pointer-fine:group-hover/tile:opacity-100">
            {actions}
          </span>
        )}
        {corner}
      </span>
    </div>
  );
}

interface TileState {
  readonly state: "ready" | "loading" | "empty" | "failed";
  readonly icon?: ComponentType<{ readonly size?: number | string }> | undefined;
  readonly title?: string | undefined;
  readonly text?: string | undefined;
  readonly status?: string | undefined;
  readonly progress?: number | undefined;
  readonly onRetry?: (() => void) | undefined;
}

/** What a tile says while it has nothing to show. */
function TileStateView({ state, icon: Icon, title, text, status, progress, onRetry }: TileState) {
  switch (state) {
    case "ready":
      return null;
    case "loading":
      return status ? (
        <span className="absolute inset-x-3 bottom-3 flex items-center gap-2 text-xs">
          <StateGlyph state="working" label={false} progress={progress} />
          <span className="truncate">{status}</span>
        </span>
      ) : (
        <span className="absolute inset-0 grid place-items-center">
          <StateGlyph state="working" label={false} />
        </span>
      );
    case "empty":
      return (
        <span className="absolute inset-0 grid place-content-center justify-items-center gap-1 p-3 text-center text-fg-secondary">
          {Icon && <Icon size={iconSize.md} />}
          <span className="text-row-title text-fg">{title}</span>
          {text && <span className="text-meta">{text}</span>}
        </span>
      );
    case "failed":
      return (
        <>
          <MediaFailedGlyph />
          <span className="pointer-events-none absolute inset-x-2 bottom-3 z-10 grid justify-items-center gap-2 text-center text-meta">
            {text}
            {onRetry && (
              <Button variant="secondary" size="xs" onClick={onRetry} className="pointer-events-auto">
                Retry
              </Button>
            )}
          </span>
        </>
      );
    default:
      return state satisfies never;
  }
}

function VideoDurationTag({ seconds }: { readonly seconds: number | undefined }) {
  return (
    <span className="flex h-5 items-center gap-1 rounded-full bg-media-scrim px-2 text-xs font-medium text-on-media tabular-nums">
      <PlayIcon aria-hidden size={12} />
      {seconds !== undefined && seconds > 0 && formatDuration(seconds)}
    </span>
  );
}
