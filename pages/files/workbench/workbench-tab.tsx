import { memo } from "react";
import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";
import { isFileTab, tabElementId } from "~/pages/threads/tabs/tab-keys.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { CloseIcon } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { TabIcon } from "./tab-icon.tsx";
import { useTabLabel } from "./use-tab-label.ts";

interface WorkbenchTabProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly tabKey: string;
  readonly isActive: boolean;
  readonly isUnsaved: boolean;
  /** It has no room, but is still measured. */
  readonly isHidden: boolean;
  readonly canMove: boolean;
  readonly onSelect: (key: string) => void;
  readonly onClose: (key: string) => void;
}

/** A tab of the strip. What drags tabs finds them by their data attributes. */
export const WorkbenchTab = memo(function WorkbenchTab(props: WorkbenchTabProps) {
  const { tabKey, isActive, isUnsaved, isHidden, canMove, onSelect, onClose } = props;
  const hints = useShortcutHints();
  const label = useTabLabel(props.workspaceId, tabKey);
  return (
    <span
      data-tab={tabKey}
      data-hidden={isHidden || undefined}
      inert={isHidden}
      className={cn(
        // In the narrowest panel, the Finder's tab has room beside another.
        "group/tab film flex h-8 max-w-52 shrink-0 items-center rounded-lg text-sm text-fg-secondary @max-xs:max-w-32 over:film-state-hover",
        "data-dragging:z-10 data-dragging:bg-panel data-hidden:invisible data-hidden:absolute",
        "in-data-reordering:transition-transform in-data-reordering:data-dragging:transition-none",
        isActive && "text-fg film-state-selected",
      )}
    >
      <button
        type="button"
        role="tab"
        id={tabElementId(tabKey)}
        aria-selected={isActive}
        aria-keyshortcuts={canMove ? hints.aria("tab.left", "tab.right") : undefined}
        title={label}
        onClick={() => onSelect(tabKey)}
        className="flex h-full min-w-0 items-center gap-2 ps-2.5"
      >
        <TabIcon workspaceId={props.workspaceId} repositoryId={props.repositoryId} tabKey={tabKey} />
        {isFileTab(tabKey) ? <MiddleTruncatedName name={label} /> : <span className="truncate">{label}</span>}
      </button>
      <IconButton
        data-close-tab
        label={`Close ${label}${isUnsaved ? ", not saved" : ""}`}
        size="2xs"
        className="mx-1"
        shortcut={isActive ? "files.close" : undefined}
        onClick={() => onClose(tabKey)}
      >
        {isUnsaved && (
          <span
            aria-hidden
            className="size-2 rounded-full bg-current group-hover/tab:hidden group-has-focus-visible/tab:hidden"
          />
        )}
        <CloseIcon
          className={cn(isUnsaved && "hidden group-hover/tab:block group-has-focus-visible/tab:block")}
        />
      </IconButton>
    </span>
  );
});
