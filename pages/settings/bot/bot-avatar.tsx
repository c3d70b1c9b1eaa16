import { useEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import "./bot-avatar.css";

interface BotAvatarProps {
  readonly still: string;
  /** The moving picture. */
  readonly avatar?: string | undefined;
  readonly live?: boolean;
  readonly className?: string | undefined;
}

/** The bot's picture. It moves while the bot is live, and while the link or button around it is pointed at. */
export function BotAvatar({ still, avatar, live = false, className }: BotAvatarProps) {
  const frame = useRef<HTMLSpanElement>(null);
  const [isPointedAt, setPointedAt] = useState(false);
  useEffect(() => {
    const element = frame.current?.closest("a, button") ?? frame.current;
    if (!element) return undefined;
    const listening = new AbortController();
    const { signal } = listening;
    element.addEventListener("pointerenter", () => setPointedAt(true), { signal });
    element.addEventListener("pointerleave", () => setPointedAt(false), { signal });
    return () => listening.abort();
  }, []);
  const isMoving = !!avatar && (live || isPointedAt);
  return (
    <span ref={frame} aria-hidden className={cn("block shrink-0 overflow-hidden", className)}>
      <picture>
        {isMoving && <source media="(prefers-reduced-motion: reduce)" srcSet={still} />}
        <img
          src={isMoving ? avatar : still}
          alt=""
          className={cn(
            "size-full scale-105 object-cover",
            isMoving
              ? "bot-alive motion-reduce:[object-view-box:var(--bot-face)]"
              : "[object-view-box:var(--bot-face)]",
          )}
        />
      </picture>
    </span>
  );
}
