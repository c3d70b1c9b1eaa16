import { memo, type MouseEvent, type ReactNode } from "react";
import { entryDisplayName } from "~/pages/repositories/kinds/display-name.ts";
import { Button, Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import {
  ChevronRightIcon,
  ErrorIcon,
  FolderIcon,
  FolderOpenIcon,
  iconSize,
  SkillIcon,
} from "~/pages/ui/icons.tsx";
import { MiddleTruncatedName } from "~/pages/ui/middle-truncated-name.tsx";
import { FileMark } from "../pictures/file-preview.tsx";
import { useFinder } from "./finder-context.ts";
import { fileAttributes, folderAttributes, rowAttributes } from "./item-attributes.ts";
import { PlaceIcon } from "./item-cards.tsx";
import { isSelected } from "./selection.ts";
import type { ActionNode, FileNode, FolderNode, TreeNode } from "./tree-nodes.ts";
import type { TreeActions } from "./use-tree-actions.ts";

interface TreeRowProps<Node extends TreeNode = TreeNode> {
  readonly node: Node;
  readonly index: number;
  readonly isTabStop: boolean;
  readonly actions: TreeActions;
}

const indentPx = 12;

/** A row of the folder tree. The row takes the focus, not the buttons in it. */
export const TreeRow = memo(function TreeRow(props: TreeRowProps) {
  const { node } = props;
  return node.kind === "action" ? <ActionRow {...props} node={node} /> : <EntryRow {...props} node={node} />;
});

function rowProps({ node, index, isTabStop }: TreeRowProps) {
  const { level, at, size } = node;
  return {
    ...rowAttributes(index),
    role: "treeitem",
    "aria-level": level,
    "aria-posinset": at,
    "aria-setsize": size,
    tabIndex: isTabStop ? 0 : -1,
    style: { paddingInlineStart: (level - 1) * indentPx },
  } as const;
}

function EntryRow(props: TreeRowProps<FolderNode | FileNode>) {
  const { node, actions } = props;
  const { place, key } = node;
  const isPlace = node.kind === "folder" && node.isPlace;
  const entry = node.kind === "file" ? node.file : node.folder;
  const selected = useFinder(({ state: { selection } }) =>
    isPlace
      ? isSelected(selection, "", place.id)
      : isSelected(selection, place.repositoryId, entry?.id ?? key),
  );
  const isInside = useFinder(({ state }) => state.repositoryId === place.repositoryId);
  const path = isInside ? entry?.path : undefined;
  const over = useFinder(({ drags }) => (path !== undefined && drags.over === path ? path : undefined));
  const label = node.kind === "file" ? entryDisplayName(node.file) : node.label;
  const isFolder = node.kind === "folder";
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- the tree hears the keys, and the row has its role from `rowProps`
    <div
      {...rowProps(props)}
      {...fileAttributes(isPlace ? undefined : path)}
      {...folderAttributes(isFolder ? path : undefined, over)}
      aria-expanded={isFolder && !node.retry ? node.isExpanded : undefined}
      aria-selected={selected}
      aria-busy={(isFolder && node.isBusy) || undefined}
      aria-label={label}
      title={isPlace ? label : entry?.path}
      onClick={(event) => actions.select(node, event)}
      onDoubleClick={() => {
        // The first of the two presses has already opened a skill.
        if (!entry?.skill) actions.open(node);
      }}
      className={cn(
        "flex h-7 items-center gap-1 rounded-lg pe-2 text-xs text-fg-secondary select-none",
        "hover:bg-state-hover focus-visible:bg-state-hover aria-selected:bg-state-selected aria-selected:text-fg",
        "data-over:shadow-ui-selected",
      )}
    >
      {isFolder ? (
        <Disclosure node={node} onToggle={() => actions.toggle(node)} />
      ) : (
        <span className="size-5 shrink-0" />
      )}
      <span className="grid size-5 shrink-0 place-items-center">{iconOf(node)}</span>
      <MiddleTruncatedName name={label} />
    </div>
  );
}

interface DisclosureProps {
  readonly node: FolderNode;
  readonly onToggle: () => void;
}

function Disclosure({ node, onToggle }: DisclosureProps) {
  const { label, retry, isBusy, isExpanded } = node;
  const toggle = (event: MouseEvent): void => {
    event.stopPropagation();
    onToggle();
  };
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={
        retry ? `${label} couldn’t be loaded. Try again` : `${isExpanded ? "Collapse" : "Expand"} ${label}`
      }
      onClick={toggle}
      onDoubleClick={(event) => event.stopPropagation()}
      className="grid size-5 shrink-0 place-items-center"
    >
      {retry ? (
        <ErrorIcon size={iconSize.xs} className="text-danger-fg" />
      ) : isBusy ? (
        <Spinner size="sm" />
      ) : (
        <ChevronRightIcon
          size={iconSize.xs}
          className={cn("transition-transform", isExpanded && "rotate-90")}
        />
      )}
    </button>
  );
}

function ActionRow(props: TreeRowProps<ActionNode>) {
  const { node, actions } = props;
  return (
    <div
      {...rowProps(props)}
      aria-label={[node.reason, node.label].filter(Boolean).join(" ")}
      aria-selected={false}
      aria-busy={node.isBusy || undefined}
      className="flex min-h-7 flex-wrap items-center gap-x-2 rounded-lg ps-6 text-xs text-fg-secondary focus-visible:bg-state-hover"
    >
      {node.reason}
      <Button
        variant={node.label === "Try again" ? "secondary" : "quiet"}
        size="xs"
        tabIndex={-1}
        pending={node.isBusy && node.label === "Try again"}
        disabled={node.isBusy}
        onClick={() => actions.open(node)}
      >
        {node.label}
      </Button>
    </div>
  );
}

function iconOf(node: FolderNode | FileNode): ReactNode {
  if (node.kind === "file") return <FileMark file={node.file} repositoryId={node.place.repositoryId} />;
  if (node.isPlace) return <PlaceIcon id={node.place.id} className="size-4" />;
  const Icon = node.folder?.skill ? SkillIcon : node.isExpanded ? FolderOpenIcon : FolderIcon;
  return <Icon aria-hidden className="size-4" />;
}
