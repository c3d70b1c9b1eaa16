import type { KeyboardEvent, ReactNode } from "react";
import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronRightIcon, ErrorIcon, iconSize } from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { useFolderTree } from "./folder-tree-context.ts";
import type { SelectEvent } from "./selection.ts";

interface TreeRowProps {
  readonly rowKey: string;
  readonly level: number;
  readonly label: string;
  readonly title?: string;
  readonly icon: ReactNode;
  /** Absent for what holds nothing. */
  readonly expanded?: boolean;
  readonly failed?: boolean;
  readonly busy?: boolean;
  readonly selected: boolean;
  readonly dropPath?: string | undefined;
  readonly onToggle?: () => void;
  readonly onSelect: (event: SelectEvent) => void;
  readonly onOpen: () => void;
}

const indentPx = 12;

/** A row of the folder tree. The row takes the focus, not the buttons in it. */
export function TreeRow(props: TreeRowProps) {
  const { rowKey, level, label, title = label, icon, expanded, failed = false, busy = false } = props;
  const { selected, dropPath, onToggle, onSelect, onOpen } = props;
  const tree = useFolderTree();
  const press = (event: KeyboardEvent<HTMLElement>): void => {
    const row = event.currentTarget;
    if (event.key === "ArrowRight") {
      if (expanded === false) onToggle?.();
      else if (expanded && levelOf(row.nextElementSibling) > level)
        (row.nextElementSibling as HTMLElement).focus();
    } else if (event.key === "ArrowLeft") {
      if (expanded) onToggle?.();
      else parentRow(row, level)?.focus();
    } else if (event.key === "Enter") onOpen();
    else if (event.key === " ") {
      if (onToggle) onToggle();
      else onSelect({ shiftKey: event.shiftKey, metaKey: false, ctrlKey: false, key: true });
    } else return;
    event.preventDefault();
  };
  return (
    <div
      role="treeitem"
      aria-level={level}
      aria-expanded={failed ? undefined : expanded}
      aria-selected={selected}
      aria-busy={busy || undefined}
      aria-label={label}
      title={title}
      tabIndex={tree.focused === rowKey ? 0 : -1}
      data-folder-path={dropPath}
      data-over={(dropPath !== undefined && tree.over === dropPath) || undefined}
      style={{ paddingInlineStart: (level - 1) * indentPx }}
      onFocus={() => tree.setFocused(rowKey)}
      onKeyDown={press}
      onClick={onSelect}
      onDoubleClick={onOpen}
      className={cn(
        "flex h-7 items-center gap-1 rounded-lg pe-2 text-xs text-fg-secondary select-none [contain-intrinsic-height:28px]",
        "hover:bg-state-hover focus-visible:shadow-ui-edge aria-selected:bg-state-selected aria-selected:text-fg",
        "data-over:shadow-ui-selected",
      )}
    >
      {onToggle ? (
        <button
          type="button"
          tabIndex={-1}
          aria-label={
            failed ? `${label} couldn’t be loaded. Try again` : `${expanded ? "Collapse" : "Expand"} ${label}`
          }
          onClick={(event) => {
            event.stopPropagation();
            onToggle();
          }}
          onDoubleClick={(event) => event.stopPropagation()}
          className="grid size-5 shrink-0 place-items-center"
        >
          {failed ? (
            <ErrorIcon size={iconSize.xs} className="text-danger-fg" />
          ) : busy ? (
            <Spinner size="sm" />
          ) : (
            <ChevronRightIcon
              size={iconSize.xs}
              className={cn("transition-transform", expanded && "rotate-90")}
            />
          )}
        </button>
      ) : (
        <span className="size-5 shrink-0" />
      )}
      <span className="grid size-5 shrink-0 place-items-center">{icon}</span>
      <MiddleTruncatedName name={label} />
    </div>
  );
}

function levelOf(element: Element | null): number {
  return Number(element?.getAttribute("aria-level") ?? 0);
}

function parentRow(row: HTMLElement, level: number): HTMLElement | undefined {
  let before = row.previousElementSibling;
  while (before && !(levelOf(before) > 0 && levelOf(before) < level)) before = before.previousElementSibling;
  return before instanceof HTMLElement ? before : undefined;
}
