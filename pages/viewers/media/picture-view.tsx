/*
 * Lays out the picture, its guide lines, two scrollbars and a passing hint. The size and position
 * aren't computed here: the caller's ref gets the pan element, and the turns go to the stylesheet
 * as a custom property. The pan element and the output stay mounted without a picture or hint, so
 * the ref keeps its element and the hint appears in a live region that already exists.
 */
import type { CSSProperties, Ref } from "react";
import { Chip } from "~/pages/ui/chip.tsx";
import { guideOf, type PictureLook } from "./picture-look.ts";
import type { ShownPicture } from "./use-shown-picture.ts";
import "./picture-view.css";
import { guideLines } from "./viewer-guides.ts";

interface PictureViewProps {
  readonly pan: Ref<HTMLDivElement>;
  readonly picture: ShownPicture | undefined;
  readonly alt: string;
  readonly look: PictureLook;
  /** What the person should know of it for a moment. */
  readonly hint: string;
}

/** A picture at the size that the zoom engine gives it, turned, and with lines over it. */
export function PictureView({
  pan,
  picture,
  alt,
  look: { turns, guide, background },
  hint,
}: PictureViewProps) {
  // One or three quarter turns swap width and height. A picture of 1600 × 1200 then has an aspect
  // of 0.75 instead of 1.33, and the guides are computed for what is seen.
  const isSideways = turns % 2 === 1;
  return (
    <div data-backdrop={background} className="absolute inset-0">
      <div ref={pan} className="picture-pan">
        {picture && (
          <div
            data-sideways={isSideways || undefined}
            style={{ "--turns": turns } as CSSProperties}
            className="picture-frame"
          >
            <img src={picture.src} alt={alt} draggable={false} />
            <GuideLines
              guide={guide}
              aspect={isSideways ? picture.height / picture.width : picture.width / picture.height}
            />
          </div>
        )}
      </div>
      <span aria-hidden data-scrollbar="x" className="picture-scrollbar" />
      <span aria-hidden data-scrollbar="y" className="picture-scrollbar" />
      <output className="pointer-events-none absolute inset-x-0 top-4 grid justify-items-center">
        {hint && <Chip variant="on-media">{hint}</Chip>}
      </output>
    </div>
  );
}

/**
 * The lines come as fractions of the frame, so 0.5 lies at 50% and no pixel size is needed. Each
 * fraction is also the React key and must be unique within its direction.
 */
function GuideLines({ guide, aspect }: { readonly guide: string; readonly aspect: number }) {
  const chosen = guideOf(guide);
  // A key that belongs to no guide, such as "off", draws nothing.
  if (!chosen) return null;
  const { x, y } = guideLines(chosen, aspect);
  const line = "pointer-events-none absolute bg-media-guide shadow-[0_0_0_0.5px_var(--ui-media-guide-edge)]";
  return (
    <span aria-hidden data-guide={guide}>
      {x.map((at) => (
        <span key={at} style={{ left: `${at * 100}%` }} className={`${line} inset-y-0 w-px`} />
      ))}
      {y.map((at) => (
        <span key={at} style={{ top: `${at * 100}%` }} className={`${line} inset-x-0 h-px`} />
      ))}
    </span>
  );
}
