import { type RefObject, useEffect, useMemo, useRef } from "react";
import type { BrowseView } from "~/pages/conversation/live/tabs/home-search.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronDownIcon, ChevronUpIcon, iconSize } from "~/pages/ui/icons.tsx";
import type { FileEntry } from "../client/file-entry.ts";
import type { ItemHandlers, ShownItem } from "./file-items.ts";
import { FileCard, PlaceCard } from "./item-cards.tsx";
import { columnClasses, FileRow, PlaceRow } from "./item-rows.tsx";
import type { FinderPlace } from "../client/places.ts";
import { stepInList } from "./step-in-list.ts";
import { rowTop, scrollerOf, topOf, useWindowedRows, type WindowedRows } from "./windowed-rows.ts";

interface FileListProps {
  readonly view: BrowseView;
  readonly places: readonly FinderPlace[];
  readonly files: readonly FileEntry[];
  readonly repositoryId: string;
  readonly selected: ReadonlySet<string>;
  readonly moving: readonly string[];
  /** The folder that would take what is dragged. */
  readonly over: string | undefined;
  readonly handlers: ItemHandlers;
  readonly onSort: (sort: BrowseView["sort"]) => void;
  /** The path of a file to bring into view. */
  readonly reveal: string;
  readonly onRevealed: (file: FileEntry) => void;
}

/** The entries of a folder as cards or as a table. Only those near the view are drawn. */
export function FileList(props: FileListProps) {
  const { view, places, files, repositoryId, selected, moving, over, handlers } = props;
  const list = useRef<HTMLElement>(null);
  const items = useMemo(
    (): readonly ShownItem[] => [
      ...places.map((place) => ({ id: place.id, place })),
      ...files.map((file) => ({ id: file.id, file })),
    ],
    [places, files],
  );
  const rows = useWindowedRows(list, view.layout, items.length);
  useArrowKeys(list, items, view.layout === "grid" ? rows.columns : undefined, handlers);
  useReveal(props, list, rows);

  const shown = items.slice(rows.from, rows.to).map((item, offset) => {
    const index = rows.from + offset;
    const common = { index, selected: selected.has(item.id), handlers };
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
        moving={moving.includes(item.id)}
        over={over === item.file.path}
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
      <TableHeader view={view} onSort={props.onSort} />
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

type HeaderProps = Pick<FileListProps, "view" | "onSort">;

function TableHeader({ view: { sort, reverse }, onSort }: HeaderProps) {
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
                onClick={() => onSort(key)}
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

function useArrowKeys(
  list: RefObject<HTMLElement | null>,
  items: readonly ShownItem[],
  gridColumns: number | undefined,
  { select }: ItemHandlers,
): void {
  const move = (direction: "left" | "right" | "up" | "down") => {
    const target = (): number | undefined => {
      const focused = document.activeElement?.closest<HTMLElement>("[data-index]");
      if (!focused) return undefined;
      return stepInList(Number(focused.dataset["index"]), direction, items.length, gridColumns);
    };
    return {
      when: () => target() !== undefined,
      run({ shiftKey }: KeyboardEvent) {
        const at = target()!;
        select(items[at]!, { shiftKey, metaKey: false, ctrlKey: false, key: true });
        const element = list.current?.querySelector<HTMLElement>(`[data-index="${at}"]`);
        (element?.matches("button") ? element : element?.querySelector("button"))?.focus();
      },
    };
  };
  useShortcuts("library", list, {
    "library.left": move("left"),
    "library.right": move("right"),
    "library.up": move("up"),
    "library.down": move("down"),
  });
}

/** Scrolls to the file that is to be shown, and tells when it is there. */
function useReveal(props: FileListProps, list: RefObject<HTMLElement | null>, { rows }: WindowedRows): void {
  const { reveal, files, places, onRevealed } = props;
  const at = reveal ? files.findIndex(({ path }) => path === reveal) : -1;
  // The address still names the file for a moment after it was told.
  const told = useRef("");
  useEffect(() => {
    if (!reveal) told.current = "";
    const scroller = list.current && scrollerOf(list.current);
    if (told.current === reveal || at < 0 || rows.base === 0 || !list.current || !scroller) return;
    const top = topOf(list.current, scroller) + rowTop(rows, places.length + at);
    scroller.scrollTo({ top: top - (scroller.clientHeight - rows.base) / 2 });
    told.current = reveal;
    onRevealed(files[at]!);
  }, [reveal, at, rows, list, places.length, files, onRevealed]);
}
