import type { KeyboardEvent, MouseEvent } from "react";
import { type Finder, type ShownItem, useFinder, useFinderNow } from "./finder-context.ts";
import { isSelected } from "./selection.ts";

/** How an item looks and acts. Only a change of this very item draws it again. */
export function useItem(item: ShownItem) {
  const { id } = item;
  const path = "file" in item ? item.file.path : undefined;
  const now = useFinderNow();
  return {
    selected: useFinder(({ state }) => isSelected(state.selection, state.repositoryId, id)),
    isMoving: useFinder(({ commands, drags }) => isOnItsWay(id, commands.moving, drags)),
    over: useFinder(({ drags }) => (path !== undefined && drags.over === path ? path : undefined)),
    now,
    button: itemButtonProps(item, now),
  };
}

function isOnItsWay(id: string, moving: readonly string[], { dragged }: Finder["drags"]): boolean {
  return moving.length > 0 ? moving.includes(id) : dragged?.paths.includes(id) === true;
}

/** The properties of the button that stands for an item. */
function itemButtonProps(item: ShownItem, now: () => Finder) {
  return {
    type: "button" as const,
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      now().press(item, event);
    },
    onDoubleClick: (event: MouseEvent) => {
      event.stopPropagation();
      now().open(item, false);
    },
    onKeyDown: (event: KeyboardEvent) => {
      const isPeek = event.key === " " && "file" in item;
      if (event.key !== "Enter" && !isPeek) return;
      event.preventDefault();
      if (!event.repeat) now().open(item, isPeek);
    },
  };
}
