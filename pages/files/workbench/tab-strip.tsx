import { type ReactNode, type RefObject, useCallback, useRef } from "react";
import { useLatest } from "~/pages/base/use-latest.ts";
import { tabElementId } from "~/pages/threads/tabs/tab-keys.ts";
import { PanelHeader } from "~/pages/ui/media/panel-bar.tsx";
import { MoreTabsMenu } from "./more-tabs-menu.tsx";
import { useOverflowTabs } from "./use-overflow-tabs.ts";
import { useTabReorder } from "./use-tab-reorder.ts";
import { WorkbenchTab } from "./workbench-tab.tsx";

interface TabStripProps {
  readonly strip: RefObject<HTMLDivElement | null>;
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly tabs: readonly string[];
  readonly active: string;
  readonly isUnsaved: (key: string) => boolean;
  readonly onSelect: (key: string) => void;
  readonly onClose: (key: string) => void;
  readonly onReorder: ((tabs: readonly string[]) => void) | undefined;
  /** What concerns the whole panel. */
  readonly children: ReactNode;
}

/** All tabs in one row. Those without room wait in a menu at its end. */
export function TabStrip(props: TabStripProps) {
  const { strip, workspaceId, repositoryId, tabs, active, isUnsaved, onReorder, children } = props;
  const row = useRef<HTMLDivElement>(null);
  const hidden = useOverflowTabs(row, strip, tabs, active);
  const status = useTabReorder(strip, { tabs, hidden, onReorder });
  // Tabs get the same functions for good, so that only those draw anew whose own state has changed.
  const latest = useLatest(props);
  const select = useCallback((key: string) => latest.current.onSelect(key), [latest]);
  const close = useCallback((key: string) => latest.current.onClose(key), [latest]);
  const pick = (key: string): void => {
    // The picked tab moves to the last place that is in view, and the other tabs in view stay where they are.
    const others = tabs.filter((other) => other !== key);
    onReorder?.(others.toSpliced(Math.max(0, tabs.length - hidden.length - 1), 0, key));
    select(key);
  };
  return (
    <PanelHeader>
      <div ref={row} className="@container flex min-w-0 flex-1 items-center">
        {/* A list of tabs holds nothing but tabs, and these stand beside their close buttons. */}
        <div role="tablist" aria-label="Open files" aria-owns={tabs.map(tabElementId).join(" ")} />
        <div ref={strip} data-tab-strip className="relative flex min-w-0 gap-0.5">
          {tabs.map((key) => (
            <WorkbenchTab
              key={key}
              workspaceId={workspaceId}
              repositoryId={repositoryId}
              tabKey={key}
              isActive={key === active}
              isUnsaved={isUnsaved(key)}
              isHidden={hidden.includes(key)}
              canMove={onReorder !== undefined}
              onSelect={select}
              onClose={close}
            />
          ))}
        </div>
        {hidden.length > 0 && (
          <MoreTabsMenu
            workspaceId={workspaceId}
            repositoryId={repositoryId}
            hidden={hidden}
            isUnsaved={isUnsaved}
            onPick={pick}
            onClose={close}
          />
        )}
      </div>
      <output className="sr-only">{status}</output>
      {children}
    </PanelHeader>
  );
}
