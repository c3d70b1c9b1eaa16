import { createListeners } from "~/pages/base/listeners.ts";

/** Where a page ends: who shows the page writes it, who walks along it reads. */
export interface PageEdge {
  readonly at: () => { readonly height: number; readonly y: number; readonly frame: Element | undefined };
  readonly move: (change: {
    readonly height?: number;
    readonly y?: number;
    readonly frame?: Element;
  }) => void;
  readonly watch: (watcher: () => void) => () => void;
}

export function createPageEdge(): PageEdge {
  let place: ReturnType<PageEdge["at"]> = { height: 0, y: 0, frame: undefined };
  const watchers = createListeners();
  return {
    at: () => place,
    move: (change) => {
      place = { ...place, ...change };
      watchers.tell();
    },
    watch: watchers.add,
  };
}
