import { type RefObject, useEffect, useMemo, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { BrowseView } from "~/pages/repositories/browse-view.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronDownIcon, ChevronUpIcon, iconSize } from "~/pages/ui/icons.tsx";
import { type ShownItem, useFinder, useFinderNow } from "./finder-context.ts";
import { isOnItem, partOf, scrollerOf } from "./item-attributes.ts";
import { FileCard, PlaceCard } from "./item-cards.tsx";
import { columnClasses, FileRow, PlaceRow } from "./item-rows.tsx";
import { stepInList } from "./step-in-list.ts";
import { useCurrentRow } from "./use-current-row.ts";
import { useIndexStatus } from "./use-index-status.ts";
import { useWindowedRows, type WindowedRows } from "./windowed-rows.ts";

/** The entries of a folder as cards or as a table. Only those near the view are drawn. */
export function FileList() {
  const items = useFinder((finder) => finder.items);
  const files = useFinder(({ shown }) => shown.files);
  const view = useFinder((finder) => finder.view);
  const repositoryId = useFinder(({ state }) => state.repositoryId);
  const current = useFinder(({ state }) => state.current);
  const place = useFinder(({ state }) => `${state.repositoryId}:${state.folder}`);
  const list = useRef<HTMLElement>(null);
  const ids = useMemo(() => items.map(({ id }) => id), [items]);
  const known = useKnownIds(ids);
  const indexing = useIndexStatus(files, repositoryId);
  const rows = useWindowedRows(list, { layout: view.layout, ids, current: current.id, place });
  useArrowKeys(items, rows, view.layout === "grid" ? rows.columns : undefined);
  useShownItem(rows);
  useCurrentRow(list, { part: "list", ids, holderOf: scrollerOf });

  const shown = items.slice(rows.from, rows.to).map((item, offset) => {
    const common = { index: rows.from + offset, isNew: !known.has(item.id) };
    if ("place" in item) {
      const Place = view.layout === "grid" ? PlaceCard : PlaceRow;
      return <Place key={item.id} place={item.place} {...common} />;
    }
    const File = view.layout === "grid" ? FileCard : FileRow;
    return (
      <File
        key={item.id}
        file={item.file}
        repositoryId={repositoryId}
        indexing={indexing.get(item.id)}
        {...common}
      />
    );
  });
  if (view.layout === "grid")
    return (
      <div
        ref={list as RefObject<HTMLDivElement>}
        className="grid grid-cols-[repeat(auto-fill,184px)] justify-evenly gap-2 p-3 @max-[420px]:grid-cols-2! @max-[680px]:grid-cols-[repeat(auto-fill,152px)]"
      >
        {rows.before > 0 && <div aria-hidden className="col-span-full" style={{ height: rows.before }} />}
        {shown}
        {rows.after > 0 && <div aria-hidden className="col-span-full" style={{ height: rows.after }} />}
      </div>
    );
  return (
    <table
      aria-rowcount={items.length + 1}
      className="w-full table-fixed border-separate border-spacing-0 px-3"
    >
      <TableHeader />
      <tbody ref={list as RefObject<HTMLTableSectionElement>}>
        <RowSpacer height={rows.before} />
        {shown}
        <RowSpacer height={rows.after} />
      </tbody>
    </table>
  );
}

function RowSpacer({ height }: { readonly height: number }) {
  return (
    height > 0 && (
      <tr aria-hidden>
        <td style={{ height }} />
      </tr>
    )
  );
}

const columns = [
  ["name", "Name", ""],
  ["modified", "Modified", columnClasses.modified],
  ["kind", "Kind", columnClasses.kind],
  ["size", "Size", columnClasses.size],
] as const;

function TableHeader() {
  const { sort, reverse } = useFinder(({ view }) => view);
  const now = useFinderNow();
  const sortBy = (next: BrowseView["sort"]): void =>
    now().onView({ sort: next, reverse: next === sort && !reverse });
  return (
    <thead className="sticky top-0 z-1 bg-panel">
      <tr aria-rowindex={1}>
        {columns.map(([key, label, className]) => {
          const isCurrent = key === sort;
          const isAscending = (key === "name" || key === "kind") !== reverse;
          const Arrow = isAscending ? ChevronUpIcon : ChevronDownIcon;
          return (
            <th
              key={key}
              scope="col"
              aria-sort={isCurrent ? (isAscending ? "ascending" : "descending") : "none"}
              className={cn("text-start", className)}
            >
              <button
                type="button"
                onClick={() => sortBy(key)}
                className={cn(
                  "inline-flex h-9 items-center gap-1 px-3 text-xs font-medium",
                  isCurrent ? "text-fg" : "text-fg-tertiary",
                )}
              >
                {label}
                {isCurrent && <Arrow size={iconSize.xs} />}
              </button>
            </th>
          );
        })}
      </tr>
    </thead>
  );
}

const entranceMs = 400;

/** What has been here for a while. The others come in. */
function useKnownIds(ids: readonly string[]): ReadonlySet<string> {
  const [known, setKnown] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    const timer = setTimeout(() => setKnown(new Set(ids)), entranceMs);
    return () => clearTimeout(timer);
  }, [ids]);
  return known;
}

/** The arrows lead on from the item that the keyboard is on, also while that is out of sight; else into the list. */
function useArrowKeys(
  items: readonly ShownItem[],
  { show }: WindowedRows,
  gridColumns: number | undefined,
): void {
  const now = useFinderNow();
  const element = useFinder((finder) => finder.element);
  const move = (direction: "left" | "right" | "up" | "down") => {
    const target = (): number | undefined => {
      const { state } = now();
      const { activeElement } = document;
      const isHere = activeElement === element.current || activeElement === partOf(element.current, "list");
      if (!isHere && !isOnItem(activeElement)) return undefined;
      const at = items.findIndex(({ id }) => id === state.current.id);
      if (at >= 0 && state.current.part === "list") {
        const next = stepInList(at, direction, items.length, gridColumns);
        const isSideways = gridColumns === undefined && (direction === "left" || direction === "right");
        // What has taken the place of a file that went isn't selected yet, and may be the last one.
        const isSelected = state.selection.ids.has(state.current.id);
        return next ?? (isSelected || isSideways ? undefined : at);
      }
      return Math.max(
        0,
        items.findIndex(({ id }) => state.selection.ids.has(id)),
      );
    };
    return {
      when: () => target() !== undefined,
      run({ shiftKey }: KeyboardEvent) {
        const at = target()!;
        const item = items[at]!;
        now().press(item, { shiftKey, metaKey: false, ctrlKey: false, key: true });
        now().moveTo({ part: "list", id: item.id });
        show(at);
      },
    };
  };
  useShortcuts("library", element, {
    "library.left": move("left"),
    "library.right": move("right"),
    "library.up": move("up"),
    "library.down": move("down"),
  });
}

/** Scrolls to the item that is to be shown, and tells when it is there. */
function useShownItem(rows: WindowedRows): void {
  const items = useFinder((finder) => finder.items);
  const toShow = useFinder((finder) => finder.toShow);
  const now = useFinderNow();
  const at = toShow ? items.findIndex(({ id }) => id === toShow) : -1;
  useEffect(() => {
    if (at >= 0 && rows.show(at, "middle")) now().onShown(toShow);
  }, [toShow, at, rows, now]);
}
