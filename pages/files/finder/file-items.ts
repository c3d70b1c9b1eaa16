import type { DragEvent, KeyboardEvent, MouseEvent } from "react";
import type { FileEntry } from "../client/file-entry.ts";
import type { FinderPlace } from "../client/places.ts";
import type { SelectEvent } from "./selection.ts";

/** What a list shows: places stand before files. */
export type ShownItem =
  | { readonly id: string; readonly place: FinderPlace }
  | { readonly id: string; readonly file: FileEntry };

/** What people do with an item. The object stays the same, so that items needn't be drawn again for it. */
export interface ItemHandlers {
  readonly select: (item: ShownItem, event: SelectEvent) => void;
  readonly open: (item: ShownItem, peek: boolean) => void;
  readonly drag: (event: DragEvent, file: FileEntry) => void;
}

/** The properties of the button that stands for an item. */
export function itemButtonProps(item: ShownItem, { select, open }: ItemHandlers) {
  return {
    type: "button" as const,
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      select(item, event);
    },
    onDoubleClick: (event: MouseEvent) => {
      event.stopPropagation();
      open(item, false);
    },
    onKeyDown: (event: KeyboardEvent) => {
      const isPeek = event.key === " " && "file" in item;
      if (event.key !== "Enter" && !isPeek) return;
      event.preventDefault();
      if (!event.repeat) open(item, isPeek);
    },
  };
}
