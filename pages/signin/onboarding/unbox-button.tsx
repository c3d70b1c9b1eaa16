/*
 * Shows a looping crate that, once pressed, gives way to an opening clip and then reports that it
 * has been opened. The press only sets a flag; an effect then starts the clip, and its end, its
 * failure or a time limit leads on. People who prefer reduced motion skip the clip, and the press
 * reports at once.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { onboardingMedia } from "~/pages/base/look-media.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { useMediaQuery } from "~/pages/ui/hooks.ts";
import { DownIcon } from "~/pages/ui/icons.tsx";
import "./unbox-button.css";

interface UnboxButtonProps {
  readonly onOpened: () => void;
}

/** The clip is a few seconds long; nobody waits longer for one that doesn't come. */
const longestOpeningMs = 12_000;

const clipClass =
  "absolute inset-y-0 start-1/2 aspect-square h-full -translate-x-1/2 rounded-3xl object-cover";

/** The crate in which a new bot comes. */
export function UnboxButton({ onOpened }: UnboxButtonProps) {
  const isStill = useMediaQuery("(prefers-reduced-motion: reduce)");
  const [isOpening, setOpening] = useState(false);
  const crate = useRef<HTMLVideoElement>(null);
  const opening = useRef<HTMLVideoElement>(null);
  // The crate has no autoplay, so this effect is what starts it, and it follows the motion
  // preference if that changes. A refused start is swallowed, as the button works without the
  // loop.
  useEffect(() => {
    if (isStill) crate.current?.pause();
    else void crate.current?.play().catch(() => {});
  }, [isStill]);
  // Gives the effect below the latest callback without depending on it. As a dependency, a new
  // function from the parent would start the wait anew with each render.
  const open = useEffectEvent(onOpened);
  useEffect(() => {
    if (!isOpening) return undefined;
    let isLeft = false;
    // Leaving the page breaks off a clip that is still starting, which must not lead back here.
    opening.current?.play().catch(() => isLeft || open());
    // Covers a clip that neither ends nor fails, such as one that stalls while loading.
    const timer = setTimeout(() => open(), longestOpeningMs);
    return () => {
      isLeft = true;
      clearTimeout(timer);
    };
  }, [isOpening]);
  return (
    <button
      type="button"
      aria-label="Unbox your bot"
      disabled={isOpening}
      className="group absolute inset-0 z-2"
      onClick={() => (isStill ? onOpened() : setOpening(true))}
    >
      <video
        ref={crate}
        src={onboardingMedia.crate}
        poster={onboardingMedia.crateStill}
        muted
        loop
        playsInline
        className={clipClass}
      />
      <video
        ref={opening}
        src={onboardingMedia.unbox}
        poster={onboardingMedia.unboxStill}
        preload="auto"
        muted
        playsInline
        className={cn(clipClass, !isOpening && "invisible")}
        onEnded={onOpened}
        onError={() => isOpening && onOpened()}
      />
      {!isOpening && (
        <span className="absolute inset-x-0 top-full grid animate-enter justify-items-center gap-1 pt-7 text-section">
          <DownIcon className="unbox-arrow" aria-hidden />
          Unbox
        </span>
      )}
    </button>
  );
}
