import { useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ShimmerText } from "~/pages/ui/shimmer-text.tsx";
import { useHeldText } from "./held-text.ts";

interface RollingLabelProps {
  readonly text: string;
  /** Tells of something under way. */
  readonly live?: boolean;
  /** Takes the whole line and stands at its end. */
  readonly end?: boolean;
}

/** Words that change: the old ones fade out, then the new ones fade in at the same place. */
export function RollingLabel({ text, live = false, end = false }: RollingLabelProps) {
  const [words, setWords] = useState({ current: text, before: "", changes: 0 });
  if (text !== words.current) setWords({ current: text, before: words.current, changes: words.changes + 1 });

  const { current, before, changes } = words;
  const place = cn("col-start-1 row-start-1 min-w-0 truncate", end && "text-end");
  const drawn = (line: string) => (live ? <ShimmerText>{line}</ShimmerText> : line);
  return (
    <span className={cn("inline-grid max-w-full min-w-0", end && "w-full")}>
      {before && (
        <span
          // Not the key that these words had before: their fading in has ended, and wouldn't run again backwards.
          key={`before ${changes}`}
          aria-hidden
          className={cn(
            place,
            "animate-fade [animation-direction:reverse] [animation-duration:var(--duration-fast)]",
            "motion-reduce:hidden",
          )}
          onAnimationEnd={({ target, currentTarget }) => {
            if (target === currentTarget) setWords((now) => ({ ...now, before: "" }));
          }}
        >
          {drawn(before)}
        </span>
      )}
      <span
        key={changes}
        className={cn(
          place,
          changes > 0 && "animate-fade motion-safe:[animation-delay:var(--duration-fast)]",
        )}
      >
        {drawn(current)}
      </span>
    </span>
  );
}

interface HeldRollingLabelProps extends RollingLabelProps {
  /** These words are read out where changes are. */
  readonly heard?: boolean;
}

/** For words that may change faster than they can be read. */
export function HeldRollingLabel({ text, heard = true, ...props }: HeldRollingLabelProps) {
  const shown = useHeldText(text);
  return (
    <span aria-live={heard && shown === text ? undefined : "off"}>
      <RollingLabel {...props} text={shown} />
    </span>
  );
}
