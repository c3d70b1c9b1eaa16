import { type CSSProperties, useEffect, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ImageIcon } from "~/pages/ui/icons.tsx";
import type { LocalPicture } from "./local-pictures.ts";
import { hasLoaded, noteLoaded, useRestingPicture } from "./picture-loads.ts";
import { useLocalPictureView } from "./use-local-picture.ts";

interface LayeredPictureProps {
  readonly local?: LocalPicture | undefined;
  /** A blurred picture, which is there at once. */
  readonly placeholder?: string;
  readonly thumbnail?: string | undefined;
  /** In pixels; the local picture's size counts when they are unknown. */
  readonly width?: number | undefined;
  readonly height?: number | undefined;
  /** The narrowest and the widest shape that the picture may take; one beyond them is shown whole inside. */
  readonly shapes?: readonly [min: number, max: number];
  /** Cuts nothing off where the picture and its place differ in shape. */
  readonly whole?: boolean;
  readonly alt?: string | undefined;
  /** Said in place of a picture that can't be shown. */
  readonly name?: string;
  readonly className?: string;
}

/** Time for the better picture to fade in over the one before it. */
const switchDelayMs = 300;

/** The best picture of a file that has loaded so far. */
export function LayeredPicture(props: LayeredPictureProps) {
  const { local, placeholder, thumbnail, shapes, alt, name, className } = props;
  const [loaded, setLoaded] = useState<ReadonlySet<string>>(new Set());
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set());
  const { isResting, fail } = useRestingPicture(thumbnail);
  const sources = [placeholder, local?.url, isResting ? "" : thumbnail].filter(
    (url) => url && !failed.has(url),
  ) as string[];
  const best = sources.findLast((url) => loaded.has(url));
  const shown = useLate(best);
  const shownAt = Math.max(0, sources.indexOf(shown ?? ""));
  useLocalPictureView(local, shown === thumbnail && shown !== undefined);

  const [width, height] =
    props.width && props.height ? [props.width, props.height] : [local?.width, local?.height];
  const shape = width && height ? width / height : undefined;
  const clamped = shape && shapes ? clamp(shape, ...shapes) : shape;
  const isWhole = props.whole || (shapes !== undefined && clamped !== shape);
  return (
    <span
      {...(alt !== undefined && { role: "img", "aria-label": alt })}
      style={clamped ? ({ "--shape": clamped } as CSSProperties) : undefined}
      className={cn("relative block aspect-(--shape) overflow-hidden bg-fill", className)}
    >
      {sources.slice(shownAt).map((url) => (
        <Layer
          key={url}
          url={url}
          isShown={loaded.has(url) || hasLoaded(url)}
          onLoad={() => {
            if (url !== placeholder) noteLoaded(url);
            setLoaded((all) => new Set(all).add(url));
          }}
          onError={() => (url === thumbnail ? fail() : setFailed((all) => new Set(all).add(url)))}
          className={isWhole ? "object-contain" : "object-cover"}
        />
      ))}
      {sources.length === 0 && local && local.state !== "decoding" && (
        <span className="absolute inset-0 flex flex-col items-center justify-center gap-1 p-2 text-meta">
          <ImageIcon aria-hidden className="size-5" />
          {name && <span className="line-clamp-2 max-w-full text-center wrap-anywhere">{name}</span>}
        </span>
      )}
    </span>
  );
}

interface LayerProps {
  readonly url: string;
  readonly isShown: boolean;
  readonly onLoad: () => void;
  readonly onError: () => void;
  readonly className: string;
}

function Layer({ url, isShown, onLoad, onError, className }: LayerProps) {
  return (
    <img
      src={url}
      alt=""
      // What was seen a moment ago, in another place, is there with the first frame.
      decoding={isShown ? "sync" : "async"}
      draggable={false}
      onLoad={onLoad}
      onError={onError}
      className={cn(
        "absolute inset-0 size-full transition-opacity duration-slow",
        !isShown && "opacity-0",
        className,
      )}
    />
  );
}

function useLate(best: string | undefined): string | undefined {
  const [shown, setShown] = useState(best);
  useEffect(() => {
    const timer = setTimeout(() => setShown(best), switchDelayMs);
    return () => clearTimeout(timer);
  }, [best]);
  return shown;
}
