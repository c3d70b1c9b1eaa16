import { type ComponentType, type DragEvent, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronRightIcon, FolderIcon, FolderOpenIcon, iconSize } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { fileAttributes, folderAttributes } from "./item-attributes.ts";
import { useElementWidth } from "./use-element-width.ts";

export interface Crumb {
  readonly key: string;
  readonly label: string;
  readonly icon?: ComponentType<{ readonly size?: number | string }>;
  /** A picture in place of the icon. */
  readonly mark?: ReactNode;
  /** Absent for what is open. */
  readonly open?: (() => void) | undefined;
  /** What it stands for, and has the menu of. */
  readonly filePath?: string | undefined;
  /** The folder that takes what is dropped here. */
  readonly dropPath?: string | undefined;
  /** Takes it along when it is dragged. */
  readonly drag?: ((event: DragEvent) => void) | undefined;
}

interface FolderBreadcrumbsProps {
  readonly crumbs: readonly Crumb[];
  readonly over: string | undefined;
  readonly onTop: () => void;
  /** The folder that takes what is dropped on "Finder"; absent where that leads to all places. */
  readonly topDropPath?: string | undefined;
  /** Stands at the end of the row. */
  readonly children?: ReactNode;
}

/** How the crumbs fit a width: so many lead the menu, and the others may have to shrink. */
interface Fit {
  readonly to: string;
  readonly folded: number;
  readonly shrinks: boolean;
}

const fewestShown = 2;
/** One after another, each down to its icon. The name of what is open is cut last. */
const shrinking = {
  top: "min-w-7.5 shrink-99999999",
  middle: "min-w-10.5 shrink-9999",
  last: "min-w-0 shrink",
} as const;

/** The way to the folder on screen. What has no room moves into a menu, from the front. */
export function FolderBreadcrumbs({ crumbs, over, onTop, topDropPath, children }: FolderBreadcrumbsProps) {
  const row = useRef<HTMLOListElement>(null);
  const width = useElementWidth(row);
  const to = `${width} ${crumbs.map(({ label }) => label).join("/")}`;
  const [fit, setFit] = useState<Fit>();
  const current = fit?.to === to ? fit : undefined;
  useLayoutEffect(() => {
    if (current || !row.current || width === 0) return;
    const [top = 0, more = 0, ...needs] = [...row.current.children].map(
      (child) => child.getBoundingClientRect().width,
    );
    setFit({ to, ...fitInto(width, top, more, needs) });
  }, [current, to, width]);
  const folded = current?.folded ?? 0;
  return (
    <nav aria-label="Folder path" className="flex h-9 shrink-0 items-center px-2">
      <ol ref={row} className="flex h-full min-w-0 flex-1 items-center overflow-hidden">
        <li className={cn("flex items-center", current?.shrinks ? shrinking.top : "shrink-0")}>
          <CrumbButton
            crumb={{ key: "", label: "Finder", open: onTop, dropPath: topDropPath }}
            isCurrent={crumbs.length === 0}
            over={over}
          />
        </li>
        {(!current || folded > 0) && (
          <li className="flex shrink-0 items-center">
            <Separator />
            <Menu>
              <MenuTrigger aria-label="More folders" className={crumbClass}>
                …
              </MenuTrigger>
              <MenuContent align="start">
                {crumbs.slice(0, folded).map(({ key, label, icon: Icon = FolderIcon, open }) => (
                  <MenuItem key={key} onClick={open}>
                    <Icon />
                    <span className="truncate">{label}</span>
                  </MenuItem>
                ))}
              </MenuContent>
            </Menu>
          </li>
        )}
        {crumbs.slice(folded).map((crumb, index, shown) => {
          const isLast = index === shown.length - 1;
          return (
            <li
              key={crumb.key}
              className={cn(
                "flex items-center",
                current?.shrinks ? shrinking[isLast ? "last" : "middle"] : "shrink-0",
              )}
            >
              <Separator />
              <CrumbButton crumb={crumb} isCurrent={isLast} over={over} />
            </li>
          );
        })}
      </ol>
      {children}
    </nav>
  );
}

const crumbClass = cn(
  "film flex h-7 min-w-0 items-center gap-1.5 rounded-lg px-2 text-xs text-fg-secondary over:text-fg",
  "over:film-state-hover aria-[current]:font-medium aria-[current]:text-fg data-over:shadow-ui-selected",
);

function Separator() {
  return <ChevronRightIcon size={iconSize.xs} aria-hidden className="text-fg-tertiary" />;
}

interface CrumbButtonProps {
  readonly crumb: Crumb;
  readonly isCurrent: boolean;
  readonly over: string | undefined;
}

function CrumbButton({ crumb, isCurrent, over }: CrumbButtonProps) {
  const { label, icon: Icon = isCurrent ? FolderOpenIcon : FolderIcon, mark, drag } = crumb;
  return (
    <button
      type="button"
      title={label}
      aria-current={isCurrent ? "location" : undefined}
      {...fileAttributes(crumb.filePath)}
      {...folderAttributes(crumb.dropPath, over)}
      draggable={drag !== undefined}
      onDragStart={drag}
      onClick={crumb.open}
      className={crumbClass}
    >
      {mark ?? <Icon size={iconSize.sm} />}
      <span className="truncate">{label}</span>
    </button>
  );
}

/** Folds crumbs from the front until the rest fits, but never the last two. */
function fitInto(width: number, top: number, more: number, crumbs: readonly number[]): Omit<Fit, "to"> {
  let need = top + crumbs.reduce((sum, crumb) => sum + crumb, 0);
  let folded = 0;
  if (need > width && crumbs.length > fewestShown) {
    need += more;
    while (need > width && crumbs.length - folded > fewestShown) need -= crumbs[folded++]!;
  }
  return { folded, shrinks: need > width };
}
