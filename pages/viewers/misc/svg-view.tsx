import { useMemo, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { CannotShowNotice } from "../cannot-show-notice.tsx";
import { isIntricateSvg } from "./svg-limits.ts";

interface SvgViewProps {
  readonly text: string;
  /** The file's name. */
  readonly name: string;
}

interface Drawn {
  readonly source: string;
  /** Width by height; none when it couldn't be drawn. */
  readonly ratio?: number;
}

/** Draws an SVG file in its own shape. */
export function SvgView({ text, name }: SvgViewProps) {
  const [drawn, setDrawn] = useState<Drawn>();
  // As a picture, the drawing runs no script and loads nothing.
  const source = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`;
  const current = drawn?.source === source ? drawn : undefined;
  const isIntricate = useMemo(() => isIntricateSvg(text), [text]);
  if (isIntricate || (current && current.ratio === undefined))
    return <CannotShowNotice>{name} can’t be drawn. Its code may still show it.</CannotShowNotice>;
  return (
    <div className="relative grid size-full min-h-0 place-items-center @container-size">
      {!current && <output className="absolute text-meta">Opening {name}…</output>}
      <img
        key={source}
        src={source}
        alt={name}
        style={{ aspectRatio: current?.ratio, width: `min(100cqw, ${100 * (current?.ratio ?? 1)}cqh)` }}
        className={cn("object-contain", !current && "opacity-0")}
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          setDrawn({ source, ratio: naturalWidth / naturalHeight || 1 })
        }
        onError={() => setDrawn({ source })}
      />
    </div>
  );
}
