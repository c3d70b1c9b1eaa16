/*
 * Draws the drive as layers from back to front: a shadow 14 units below the case, the case with
 * its gradient, then the plate with slot and light. Colours come from the theme's variables and
 * classes.
 */
import { useId } from "react";
import { cn } from "~/pages/ui/class-names.ts";

/** A drive, which stands for a place with files. */
export function DriveGlyph({ className }: { readonly className?: string }) {
  // References such as `url(#…)` are looked up in the whole document, so each glyph needs a
  // gradient id of its own.
  const face = useId();
  return (
    <svg aria-hidden viewBox="0 0 360 440" className={cn("block", className)}>
      <linearGradient id={face} x1="0" y1="0" x2="0" y2="1">
        <stop offset="0" className="[stop-color:var(--ui-drive-base)]" />
        <stop offset="1" className="[stop-color:var(--ui-drive-base-shade)]" />
      </linearGradient>
      <rect x="24" y="26" width="312" height="404" rx="52" className="fill-shadow-drop" />
      <rect x="24" y="12" width="312" height="404" rx="52" fill={`url(#${face})`} />
      <rect x="64" y="330" width="232" height="46" rx="23" className="fill-drive-base" />
      <rect x="88" y="349" width="112" height="8" rx="4" className="fill-drive-slot" />
      <circle cx="264" cy="353" r="8" className="fill-drive-light" />
    </svg>
  );
}
