/*
 * Shows one message of the bot beside its round picture and under its name.
 */
import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";

interface BotMessageProps {
  readonly name: string;
  readonly image: string;
  /** It has been there before, and doesn't come in with a motion. */
  readonly still?: boolean;
  readonly children: ReactNode;
}

export function BotMessage({ name, image, still = false, children }: BotMessageProps) {
  // The picture has an empty `alt` because the name stands next to it. `--bot-face` is read from
  // the styles around and selects the part of the image to show.
  return (
    <div className={cn("flex gap-3", !still && "animate-enter")}>
      <img
        src={image}
        alt=""
        className="size-10 shrink-0 rounded-full bg-fill object-cover [object-view-box:var(--bot-face)]"
      />
      <div className="flex min-w-0 flex-1 flex-col gap-0.5">
        <p className="text-xs font-semibold">{name}</p>
        <div className="text-base wrap-anywhere">{children}</div>
      </div>
    </div>
  );
}
