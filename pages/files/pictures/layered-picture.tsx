import { type CSSProperties, useEffect, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ImageIcon } from "~/pages/ui/icons.tsx";
import { type LocalPicture, markLocalPictureReplaced, viewLocalPicture } from "./local-pictures.ts";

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
  const sources = [placeholder, local?.url, thumbnail].filter((url) => url && !failed.has(url)) as string[];
  const best = sources.findLast((url) => loaded.has(url));
  const shown = useLate(best);
  const shownAt = Math.max(0, sources.indexOf(shown ?? ""));
  useLocalPictureView(local, shown === thumbnail && shown !== undefined);

  const [width, height] =
    props.width && props.height ? [props.width, props.height] : [local?.width, local?.height];
  const shape = width && height ? width / height : undefined;
  const clamped = shape && shapes ? Math.min(shapes[1], Math.max(shapes[0], shape)) : shape;
  const isWhole = shapes !== undefined && clamped !== shape;
  return (
    <span
      {...(alt !== undefined && { role: "img", "aria-label": alt })}
      style={clamped ? ({ "--shape": clamped } as CSSProperties) : undefined}
      className={cn("relative block aspect-(--shape) overflow-hidden bg-fill", className)}
    >
      {sources.slice(shownAt).map((url) => (
        <img
          key={url}
          src={url}
          alt=""
          decoding="async"
          draggable={false}
          ref={(image) => {
            // One from the cache may be there before anybody listens.
            if (image?.complete && image.naturalWidth > 0) setLoaded((all) => withItem(all, url));
          }}
          onLoad={() => setLoaded((all) => withItem(all, url))}
          onError={() => setFailed((all) => withItem(all, url))}
          className={cn(
            "absolute inset-0 size-full transition-opacity duration-slow",
            isWhole ? "object-contain" : "object-cover",
            !loaded.has(url) && "opacity-0",
          )}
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

/** Keeps a local picture while it shows, and lets it go once the service's own has taken its place. */
function useLocalPictureView(local: LocalPicture | undefined, isReplaced: boolean): void {
  const id = local?.id;
  useEffect(() => {
    if (id === undefined) return undefined;
    const leave = viewLocalPicture(id);
    if (!isReplaced) return leave;
    markLocalPictureReplaced(id);
    leave();
    return undefined;
  }, [id, isReplaced]);
}

function useLate(best: string | undefined): string | undefined {
  const [shown, setShown] = useState(best);
  useEffect(() => {
    const timer = setTimeout(() => setShown(best), switchDelayMs);
    return () => clearTimeout(timer);
  }, [best]);
  return shown;
}

function withItem(all: ReadonlySet<string>, item: string): ReadonlySet<string> {
  return all.has(item) ? all : new Set(all).add(item);
}
