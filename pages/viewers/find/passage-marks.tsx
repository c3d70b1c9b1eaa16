import { useLayoutEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { type LineBox, lineBoxes } from "./line-boxes.ts";
import type { TextMap } from "./text-map.ts";

export interface PassageMark {
  readonly start: number;
  readonly end: number;
  readonly active: boolean;
}

interface PassageMarksProps {
  readonly text: TextMap;
  readonly marks: readonly PassageMark[];
  /** Hears where the active mark is drawn. */
  readonly onActive: (element: HTMLElement) => void;
}

/** Highlights passages of a text that lies in the same box. */
export function PassageMarks({ text, marks, onActive }: PassageMarksProps) {
  const layer = useRef<HTMLDivElement>(null);
  const [boxes, setBoxes] = useState<readonly (readonly LineBox[])[]>([]);
  useLayoutEffect(() => {
    const element = layer.current;
    if (!element) return undefined;
    const measure = () =>
      setBoxes(marks.map(({ start, end }) => lineBoxes(text, start, end, element.getBoundingClientRect())));
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [text, marks]);
  return (
    <div ref={layer} aria-hidden className="pointer-events-none absolute inset-0 mix-blend-multiply">
      {marks.map((mark, index) =>
        boxes[index]?.map(({ left, top, width, height }, line) => (
          <span
            key={`${mark.start}-${left}-${top}`}
            ref={
              mark.active && line === 0
                ? (element) => {
                    if (element) onActive(element);
                  }
                : undefined
            }
            style={{
              left: `${left * 100}%`,
              top: `${top * 100}%`,
              width: `${width * 100}%`,
              height: `${height * 100}%`,
            }}
            className={cn("absolute rounded-xs", mark.active ? "bg-warning/70" : "bg-warning/25")}
          />
        )),
      )}
    </div>
  );
}
