/*
 * Draws the strip of tabs that switches between the sheets of a workbook. The chosen sheet isn't
 * kept here: `current` comes in, a press goes out through `onChoose`, and another tab counts as
 * chosen once the caller passes the new index back. The strip element is held in state and not in
 * a ref, because the scroll room and the scrolling into view both depend on it and have to run
 * again when it appears. The arrows are drawn only while there is room on at least one side.
 */
import { useLayoutEffect, useState } from "react";
import { prefersReducedMotion } from "~/pages/base/reduced-motion.ts";
import { Badge } from "~/pages/ui/badge.tsx";
import { countOf } from "~/pages/ui/format.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { BackIcon, ForwardIcon, HideIcon } from "~/pages/ui/icons.tsx";
import { Tabs } from "~/pages/ui/tabs.tsx";
import { useScrollRoom } from "~/pages/ui/use-scroll-room.ts";

interface SheetTabsProps {
  readonly sheets: readonly { readonly name: string; readonly hidden: boolean; readonly notes: number }[];
  readonly current: number;
  readonly onChoose: (index: number) => void;
}

/** The part of the strip that one press on an arrow passes. */
const scrolledPart = 0.8;

export function SheetTabs({ sheets, current, onChoose }: SheetTabsProps) {
  const [strip, setStrip] = useState<HTMLElement | null>(null);
  const [canGoLeft, canGoRight] = useScrollRoom(strip);
  // Looks the tab up by its place among the strip's children, so each sheet has to stay exactly
  // one direct child, in the order of `sheets`. With "nearest", a tab that is already in view
  // doesn't move.
  useLayoutEffect(() => {
    strip?.children[current]?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [strip, current]);
  // On a strip 300 pixels wide, one press moves by 240, so the last fifth stays in view as a point
  // of reference.
  const scroll = (direction: 1 | -1) =>
    strip?.scrollBy({
      left: direction * strip.clientWidth * scrolledPart,
      behavior: prefersReducedMotion() ? "instant" : "smooth",
    });
  return (
    <div className="flex min-w-0 items-center">
      {(canGoLeft || canGoRight) && (
        <>
          <IconButton
            label="Scroll the sheet tabs left"
            side="top"
            size="xs"
            disabled={!canGoLeft}
            onClick={() => scroll(-1)}
          >
            <BackIcon />
          </IconButton>
          <IconButton
            label="Scroll the sheet tabs right"
            side="top"
            size="xs"
            disabled={!canGoRight}
            onClick={() => scroll(1)}
          >
            <ForwardIcon />
          </IconButton>
        </>
      )}
      <Tabs.Root
        value={current}
        onValueChange={(next: number) => onChoose(next)}
        className="min-w-0 overflow-hidden"
      >
        <Tabs.List
          ref={setStrip}
          variant="pill"
          aria-label="Sheets"
          className="overflow-x-auto [scrollbar-width:none]"
        >
          {sheets.map(({ name, hidden, notes }, index) => (
            // A workbook never changes its sheets.
            // oxlint-disable-next-line react/no-array-index-key
            <Tabs.Tab key={index} value={index} className="h-7 gap-1.5 text-xs pointer-coarse:h-11">
              {hidden && <HideIcon role="img" aria-label="Hidden sheet" className="size-3.5" />}
              <span className="max-w-48 truncate">{name}</span>
              {notes > 0 && <Badge aria-label={countOf(notes, "note")}>{notes}</Badge>}
            </Tabs.Tab>
          ))}
        </Tabs.List>
      </Tabs.Root>
    </div>
  );
}
