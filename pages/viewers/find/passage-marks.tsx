/*
 * Draws coloured boxes over passages of text, with an optional badge before each passage. A layout
 * effect turns the marks into line boxes measured against the layer and keeps them in state, which
 * renders again with the positions in percent. Marks and boxes are matched by index alone, and for
 * one render the boxes may still be those of the previous marks.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { type LineBox, lineBoxes } from "./line-boxes.ts";
import type { TextMap } from "./text-map.ts";

export interface PassageMark {
  readonly start: number;
  readonly end: number;
  readonly active: boolean;
  /** Stands before the first line. */
  readonly badge?: ReactNode;
}

interface PassageMarksProps {
  readonly text: TextMap;
  readonly marks: readonly PassageMark[];
  /** Hears where the active mark is drawn. */
  readonly onActive: (element: HTMLElement) => void;
  /** The text is light on dark. */
  readonly onDark?: boolean;
}

/** Highlights passages of a text that lies in the same box. */
export function PassageMarks({ text, marks, onActive, onDark = false }: PassageMarksProps) {
  const layer = useRef<HTMLDivElement>(null);
  // One list of lines for each mark; empty until the first measurement, so reads have to allow for
  // a missing entry.
  const [boxes, setBoxes] = useState<readonly (readonly LineBox[])[]>([]);
  // State set in a layout effect is rendered before the browser paints, so boxes of former marks
  // aren't seen under new ones.
  useLayoutEffect(() => {
    const element = layer.current;
    if (!element) return undefined;
    const measure = () =>
      setBoxes(marks.map(({ start, end }) => lineBoxes(text, start, end, element.getBoundingClientRect())));
    measure();
    // Another size can break the lines elsewhere, and then scaling the old percentages isn't
    // enough.
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [text, marks]);
  return (
    <div ref={layer} className="pointer-events-none absolute inset-0">
      <div aria-hidden className={cn("absolute inset-0", onDark ? "mix-blend-screen" : "mix-blend-multiply")}>
        {marks.map((mark, index) =>
          boxes[index]?.map((box, line) => (
            <span
              key={`${mark.start}-${box.left}-${box.top}`}
              ref={
                mark.active && line === 0
                  ? (element) => {
                      // This function is new on each render, so React calls it again each time,
                      // also with null for the one it replaces.
                      if (element) onActive(element);
                    }
                  : undefined
              }
              style={{
                left: percent(box.left),
                top: percent(box.top),
                width: percent(box.width),
                height: percent(box.height),
              }}
              className={cn("absolute rounded-xs", mark.active ? "bg-warning/70" : "bg-warning/25")}
            />
          )),
        )}
      </div>
      {marks.map(({ start, badge }, index) => {
        // The badge hangs on the first line; a mark without lines shows none.
        const line = boxes[index]?.[0];
        return (
          badge &&
          line && (
            <span
              key={`${start}-${index}`}
              style={{ left: percent(line.left), top: percent(line.top + line.height / 2) }}
              className="absolute z-2 -translate-x-full -translate-y-1/2 pe-1"
            >
              {badge}
            </span>
          )
        );
      })}
    </div>
  );
}

function percent(fraction: number): string {
  return `${fraction * 100}%`;
}
