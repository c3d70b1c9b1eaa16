import { useRouter } from "@tanstack/react-router";
import { type KeyboardEvent, useId, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useShortcutHints } from "~/pages/base/shortcuts/hints.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { fieldHygieneProps } from "~/pages/ui/input.tsx";
import { SearchDialogFrame, searchInputClass } from "~/pages/ui/search-dialog-frame.tsx";
import { filterPaletteItems, type SearchPaletteItem, usePaletteItems } from "./palette-items.tsx";

interface SearchPaletteProps {
  readonly workspaceId: string;
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  /** Present where the organization has Spaces. */
  readonly onNewSpace?: (() => void) | undefined;
}

/** Goes anywhere by a few letters. */
export function SearchPalette({ workspaceId, open, onOpenChange, onNewSpace }: SearchPaletteProps) {
  const popup = useRef<HTMLDivElement>(null);
  const router = useRouter();
  const listId = useId();
  const [query, setQuery] = useState("");
  const [index, setIndex] = useState(0);
  const items = filterPaletteItems(usePaletteItems(workspaceId, onNewSpace), query);
  const active = Math.min(index, items.length - 1);

  const pick = (item: SearchPaletteItem | undefined) => {
    if (!item) return;
    onOpenChange(false);
    item.go();
  };
  useShortcuts(
    "search",
    popup,
    { "search.pick": (_event, combo) => pick(items[Number(combo.at(-1)) - 1]) },
    { layer: open },
  );
  const press = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown") setIndex(Math.min(active + 1, items.length - 1));
    else if (event.key === "ArrowUp") setIndex(Math.max(active - 1, 0));
    else if (event.key === "Enter") pick(items[active]);
    else return;
    event.preventDefault();
  };

  return (
    <SearchDialogFrame
      open={open}
      onOpenChange={onOpenChange}
      title="Search Zumo"
      // What is typed while the person is on their way mustn't go to the chat that they come from.
      finalFocus={() => router.state.status !== "pending"}
      popup={(element) => {
        popup.current = element;
      }}
      input={
        <input
          role="combobox"
          aria-label="Search Zumo"
          aria-expanded={items.length > 0}
          aria-controls={listId}
          aria-activedescendant={items[active] && `${listId}-${items[active].id}`}
          aria-autocomplete="list"
          placeholder="Search"
          {...fieldHygieneProps}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            setIndex(0);
          }}
          onKeyDown={press}
          className={searchInputClass}
        />
      }
    >
      <div id={listId} role="listbox" aria-label="Results" className="min-h-0 overflow-y-auto p-2 empty:p-0">
        {items.map((item, position) => (
          <PaletteOption
            key={item.id}
            id={`${listId}-${item.id}`}
            item={item}
            position={position}
            isActive={position === active}
            onPoint={setIndex}
            onPick={pick}
          />
        ))}
      </div>
      {items.length === 0 && (
        <output className="px-4 py-8 text-center text-sm wrap-anywhere text-fg-secondary">
          Nothing matches “{query.trim()}”.
        </output>
      )}
    </SearchDialogFrame>
  );
}

interface PaletteOptionProps {
  readonly id: string;
  readonly item: SearchPaletteItem;
  readonly position: number;
  readonly isActive: boolean;
  readonly onPoint: (position: number) => void;
  readonly onPick: (item: SearchPaletteItem) => void;
}

const lastNumber = 9;

function PaletteOption({ id, item, position, isActive, onPoint, onPick }: PaletteOptionProps) {
  const [modifier] = useShortcutHints().keys("search.pick");
  const { label, detail, icon } = item;
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/interactive-supports-focus -- the search line keeps the focus and the keys
    <div
      id={id}
      role="option"
      aria-selected={isActive}
      ref={(option) => {
        if (isActive) option?.scrollIntoView({ block: "nearest" });
      }}
      onPointerMove={() => {
        if (!isActive) onPoint(position);
      }}
      onClick={() => onPick(item)}
      className={cn(
        "flex min-h-10 scroll-my-2 items-center gap-3 rounded-lg px-2 text-sm pointer-coarse:min-h-12",
        "[contain-intrinsic-size:auto_40px] [content-visibility:auto]",
        isActive && "bg-state-selected",
      )}
    >
      <span className="grid size-6 shrink-0 place-items-center text-fg-secondary">{icon}</span>
      <span className="max-w-3/5 min-w-0 shrink-0 truncate font-medium">{label}</span>
      <span className="min-w-0 flex-1 truncate text-fg-tertiary">{detail}</span>
      {modifier && position < lastNumber && (
        <kbd aria-hidden className="flex shrink-0 gap-0.5 font-sans text-xs text-fg-tertiary tabular-nums">
          {modifier}
          {position + 1}
        </kbd>
      )}
    </div>
  );
}
