import type { ReactNode } from "react";
import { filesPaneKey } from "~/pages/conversation/screens/home-search.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { FolderIcon } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { placeholderFileEntry } from "../client/file-entry.ts";
import { FileKindIcon } from "../kinds/file-kind-icon.tsx";
import { PanelHeader } from "../media-pieces/panel-bar.tsx";
import { tabLabel } from "./tab-keys.ts";

interface TabStripProps {
  readonly tabs: readonly string[];
  readonly active: string;
  readonly onSelect: (key: string) => void;
  readonly onClose: (key: string) => void;
  /** What concerns the whole panel. */
  readonly children: ReactNode;
}

export function TabStrip({ tabs, active, onSelect, onClose, children }: TabStripProps) {
  return (
    <PanelHeader>
      <div
        role="tablist"
        aria-label="Open files"
        className="flex min-w-0 flex-1 gap-0.5 overflow-x-auto [scrollbar-width:none]"
      >
        {tabs.map((key) => (
          <WorkbenchTab
            key={key}
            tabKey={key}
            isActive={key === active}
            onSelect={() => onSelect(key)}
            onClose={() => onClose(key)}
          />
        ))}
      </div>
      {children}
    </PanelHeader>
  );
}

interface WorkbenchTabProps {
  readonly tabKey: string;
  readonly isActive: boolean;
  readonly onSelect: () => void;
  readonly onClose: () => void;
}

function WorkbenchTab({ tabKey, isActive, onSelect, onClose }: WorkbenchTabProps) {
  const label = tabLabel(tabKey);
  return (
    <span
      ref={isActive ? showTab : undefined}
      className={cn(
        "film flex h-8 max-w-52 shrink-0 items-center rounded-lg text-sm text-fg-secondary over:film-state-hover",
        isActive && "text-fg film-state-selected",
      )}
    >
      <button
        type="button"
        role="tab"
        aria-selected={isActive}
        title={label}
        onClick={onSelect}
        className="flex h-full min-w-0 items-center gap-2 ps-2.5"
      >
        {tabKey === filesPaneKey ? (
          <FolderIcon aria-hidden className="size-4" />
        ) : (
          <FileKindIcon entry={placeholderFileEntry("", `/${label}`)} className="size-4" />
        )}
        <MiddleTruncatedName name={label} />
      </button>
      <CloseButton
        label={`Close ${label}`}
        size="2xs"
        className="mx-1"
        shortcut={isActive ? "files.close" : undefined}
        onClick={onClose}
      />
    </span>
  );
}

function showTab(tab: HTMLElement | null): void {
  tab?.scrollIntoView({ block: "nearest", inline: "nearest" });
}
