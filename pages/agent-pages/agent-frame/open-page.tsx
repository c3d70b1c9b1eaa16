import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { agentPageLimits } from "../protocol/limits.ts";
import { followPageHeight } from "./frame-height.ts";
import { PageFrame, type PageFrameProps } from "./page-frame.tsx";

/** The room of a page whose parts are all there: as tall as the page in a conversation, all there is in a panel. */
export function OpenPage(props: Omit<PageFrameProps, "width" | "expanded" | "onHeight">) {
  const { place = "inline" } = props;
  const box = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number>();
  useLayoutEffect(() => setWidth(box.current?.clientWidth), []);
  const [height, setHeight] = useState<number>(agentPageLimits.minHeight);
  const [isExpanded, setExpanded] = useState(false);
  const pageHeight = useMemo(() => followPageHeight(setHeight, () => setExpanded(true)), []);
  useEffect(() => pageHeight.stop, [pageHeight]);
  const isInline = place === "inline";
  return (
    <div
      ref={box}
      // What the page draws begins where the text around it does: the page has a margin, for its shadows.
      className={cn("relative", isInline ? "-mx-1" : "min-h-0 flex-1")}
      style={isInline ? { height: isExpanded ? "min(560px, 70dvh)" : height } : undefined}
    >
      {width !== undefined && (
        <PageFrame
          {...props}
          width={width}
          expanded={isExpanded}
          onHeight={(reported) => {
            if (isInline && !isExpanded) pageHeight.report(reported);
          }}
        />
      )}
    </div>
  );
}
