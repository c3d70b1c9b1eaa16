/*
 * Shows a task's results as a row of tabs, followed by placeholders for files still to come. The
 * caller owns the selection: a chosen tab reports its key, which is looked up among the tabs and
 * handed on as a result. The tab that becomes current then scrolls itself into view.
 */
import { useEffect, useRef } from "react";
import { SkeletonShape } from "~/pages/ui/skeleton.tsx";
import { Tabs } from "~/pages/ui/tabs.tsx";
import type { ResultPlace } from "./result-place.ts";
import { resultLabel } from "./result-texts.ts";
import "./result-tabs.css";
import { ResultThumb } from "./result-thumb.tsx";
import type { TaskResult } from "./task-results.ts";

interface ResultTabsProps {
  readonly place: ResultPlace;
  readonly tabs: readonly TaskResult[];
  /**
   * Has to be the very object in tabs, not a copy: the tab row selects by key, but scrolling into
   * view depends on identity.
   */
  readonly current: TaskResult;
  /** The names of files that the task is still to make. */
  readonly planned: readonly string[];
  readonly onSelect: (result: TaskResult) => void;
}

/** All that a task made, and what it is still at, in one row. */
export function ResultTabs({ place, tabs, current, planned, onSelect }: ResultTabsProps) {
  // The lookup by key always finds a result, since the tabs' values are the keys of this same
  // list. Keys have to be unique, or the first match would be selected for both.
  return (
    <Tabs.Root
      value={current.key}
      onValueChange={(key: string) => onSelect(tabs.find((tab) => tab.key === key)!)}
      className="min-w-0 flex-1"
    >
      <Tabs.List variant="pill" aria-label="What this task made" className="result-tabs gap-0.5">
        {tabs.map((tab) => (
          <ResultTab key={tab.key} place={place} result={tab} isCurrent={tab === current} />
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

interface ResultTabProps {
  readonly place: ResultPlace;
  readonly result: TaskResult;
  readonly isCurrent: boolean;
}

function ResultTab({ place, result, isCurrent }: ResultTabProps) {
  const tab = useRef<HTMLElement>(null);
  useEffect(() => {
    // "nearest" moves the row only as far as needed, and not at all if the tab is in full view.
    if (isCurrent) tab.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [isCurrent]);
  return (
    <Tabs.Tab ref={tab} value={result.key} title={result.title} className="max-w-44 justify-start gap-2 px-2">
      <span className="grid size-4 shrink-0 place-items-center overflow-hidden rounded-sm">
        <ResultThumb place={place} result={result} />
      </span>
      <span className="truncate">{resultLabel(result)}</span>
    </Tabs.Tab>
  );
}
