/*
 * Draws a drive as one inline SVG, painted from back to front: two shadows, the body, its shading,
 * then a pill with a slot and a light. Colors come from the stylesheet's classes, also for the
 * gradient stops, while the geometry stands here.
 */
import "./glyphs.css";
import { useId } from "react";
import { cn } from "~/pages/ui/class-names.ts";

/** A drive, which stands for a place with files. */
export function DriveGlyph({ className }: { readonly className?: string }) {
  // Several drives share a page, and each paints with gradients of its own.
  const id = useId();
  // Ids count for the whole document, so two glyphs with the same gradient ids would both paint
  // with the first one's. The name must match an id in the defs below, as "face" does.
  const paint = (name: string): string => `url(#${id}${name})`;
  // Shared by the shadow and both layers of paint, so that they keep one outline. The shadow only
  // moves y from 12 to 22 and so shows 10 units below the body.
  const body = { x: 24, y: 12, width: 312, height: 404, rx: 52 };
  // A radius of half the height makes the ends round. The middle lies at 330 + 23 = 353, where the
  // slot, the catch and both circles are centered too; moving the pill means moving them by hand.
  const pill = { x: 64, y: 330, width: 232, height: 46, rx: 23 };
  return (
    <svg aria-hidden viewBox="0 0 360 440" className={cn("drive-glyph block", className)}>
      <defs>
        <linearGradient id={`${id}face`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" className="drive-glyph-top" />
          <stop offset="1" className="drive-glyph-bottom" />
        </linearGradient>
        <linearGradient id={`${id}wrap`}>
          <stop offset="0" className="drive-glyph-wrap-edge" />
          <stop offset="0.03" className="drive-glyph-wrap-lip" />
          <stop offset="0.07" className="drive-glyph-wrap-turn" />
          <stop offset="0.16" className="drive-glyph-wrap-clear" />
          <stop offset="0.84" className="drive-glyph-wrap-clear" />
          <stop offset="0.93" className="drive-glyph-wrap-turn" />
          <stop offset="0.97" className="drive-glyph-wrap-lip" />
          <stop offset="1" className="drive-glyph-wrap-edge" />
        </linearGradient>
        <linearGradient id={`${id}shine`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" className="drive-glyph-pill-shade" />
          <stop offset="0.5" className="drive-glyph-pill-clear" />
          <stop offset="1" className="drive-glyph-pill-lit" />
        </linearGradient>
        <linearGradient id={`${id}ends`}>
          <stop offset="0" className="drive-glyph-pill-end" />
          <stop offset="0.12" className="drive-glyph-pill-clear" />
          <stop offset="0.88" className="drive-glyph-pill-clear" />
          <stop offset="1" className="drive-glyph-pill-end" />
        </linearGradient>
      </defs>
      <rect x="16" y="28" width="328" height="408" rx="60" className="drive-glyph-cast-soft" />
      <rect {...body} y="22" className="drive-glyph-cast" />
      <rect {...body} fill={paint("face")} />
      <rect {...body} fill={paint("wrap")} />
      <rect {...pill} className="drive-glyph-pill" />
      <rect {...pill} fill={paint("shine")} />
      <rect {...pill} fill={paint("ends")} />
      <rect x="88" y="349" width="112" height="8" rx="4" className="drive-glyph-slot" />
      <rect x="136" y="346" width="16" height="14" rx="4" className="drive-glyph-catch" />
      <circle cx="264" cy="353" r="14" className="drive-glyph-glow" />
      <circle cx="264" cy="353" r="7" className="drive-glyph-light" />
    </svg>
  );
}
