import { useEffect, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { Tabs } from "~/pages/ui/tabs.tsx";
import { useScrollRoom } from "~/pages/ui/use-scroll-room.ts";
import type { ResultPlace } from "./result-place.ts";
import { resultLabel } from "./result-texts.ts";
import { ResultThumb } from "./result-thumb.tsx";
import type { TaskResult } from "./task-results.ts";

/** How much of the row fades out at an end that leads on. */
const fadedPart = 0.1;

interface ResultTabsProps {
  readonly place: ResultPlace;
  readonly tabs: readonly TaskResult[];
  readonly current: TaskResult;
  /** The names of files that the task is still to make. */
  readonly planned: readonly string[];
  readonly onSelect: (result: TaskResult) => void;
}

/** All that a task made, and what it is still at, in one row. */
export function ResultTabs({ place, tabs, current, planned, onSelect }: ResultTabsProps) {
  const [row, setRow] = useState<HTMLElement | null>(null);
  const [hasBefore, hasAfter] = useScrollRoom(row);
  const at = tabs.indexOf(current);
  useEffect(() => {
    const tab = row?.children[at];
    if (!row || !(tab instanceof HTMLElement)) return undefined;
    // Not `scrollIntoView`, which would also scroll the panel around the row while it slides in.
    const sizes = new ResizeObserver(() => {
      const fade = row.clientWidth * fadedPart;
      const start = tab.offsetLeft - fade;
      const end = tab.offsetLeft + tab.offsetWidth + fade;
      row.scrollTo({ left: Math.min(start, Math.max(row.scrollLeft, end - row.clientWidth)) });
    });
    sizes.observe(row);
    sizes.observe(tab);
    return () => sizes.disconnect();
  }, [row, at]);
  return (
    <Tabs.Root value={current.key} className="min-w-0 flex-1">
      <Tabs.List
        ref={setRow}
        variant="pill"
        aria-label="What this task made"
        className={cn(
          "relative gap-0.5 overflow-x-auto [scrollbar-width:none]",
          hasBefore && "mask-l-from-90%",
          hasAfter && "mask-r-from-90%",
        )}
      >
        {tabs.map((tab) => (
          <Tabs.Tab
            key={tab.key}
            value={tab.key}
            title={tab.title}
            // Also for the selected tab: a press on it returns from an earlier save or a part to the result itself.
            onClick={() => onSelect(tab)}
            className="max-w-44 justify-start gap-2 px-2"
          >
            <span className="grid size-4 shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-sm">
              <ResultThumb place={place} result={tab} />
            </span>
            <span className="truncate">{resultLabel(tab)}</span>
          </Tabs.Tab>
        ))}
        {planned.map((name) => (
          <span
            key={name}
            className="flex h-8 max-w-44 shrink-0 items-center gap-2 px-2 text-sm text-fg-tertiary"
          >
            <SkeletonShape shape="icon" />
            <span className="truncate">{name}</span>
            <span className="sr-only">, still to come</span>
          </span>
        ))}
      </Tabs.List>
    </Tabs.Root>
  );
}
