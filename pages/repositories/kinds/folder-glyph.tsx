/*
 * Draws a folder from two shapes: the back with its tab, then the front from y = 66 down, which
 * covers the back's lower part. Colors come from the stylesheet's classes.
 */
import "./glyphs.css";
import { cn } from "~/pages/ui/class-names.ts";

/** A folder, drawn large. */
export function FolderGlyph({ className }: { readonly className?: string }) {
  return (
    <svg aria-hidden viewBox="0 0 350 298" className={cn("folder-glyph block", className)}>
      <path
        className="folder-glyph-back"
        d="M28 0h92c10 0 19 4 26 11l20 21h156c15 0 28 13 28 28v190H0V28C0 13 13 0 28 0Z"
      />
      <path
        className="folder-glyph-front"
        d="M28 66h294c15 0 28 13 28 28v176c0 15-13 28-28 28H28c-15 0-28-13-28-28V94c0-15 13-28 28-28Z"
      />
    </svg>
  );
}
