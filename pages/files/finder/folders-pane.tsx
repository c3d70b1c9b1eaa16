import { type CSSProperties, type ReactNode, useMemo, useRef, useState } from "react";
import { SidebarSlotContext } from "~/pages/ui/sidebar-portal.tsx";
import { usePanelWidth } from "../resize/panel-width.ts";
import { ResizeHandle } from "../resize/resize-handle.tsx";

interface FoldersPaneProps {
  /** The width of all that it shares. */
  readonly room: number;
  readonly onHide: () => void;
  readonly children: ReactNode;
}

const leastWidthPx = 224;
const filesWidthPx = 352;
const collapsePx = 120;

/** From this width on there is room for the folders beside the files. */
export const foldersFromPx = 576;

/** Stands beside the files, and takes the page's own navigation in place of the window's sidebar. */
export function FoldersPane({ room, onHide, children }: FoldersPaneProps) {
  const [target, setTarget] = useState<Element | null>(null);
  const slot = useMemo(() => ({ target, setContent: () => {}, close: () => {} }), [target]);
  const pane = useRef<HTMLDivElement>(null);
  const { width, keep } = usePanelWidth("folders");
  const most = Math.max(leastWidthPx, room - filesWidthPx);
  const shown = Math.min(most, width ?? leastWidthPx);
  return (
    <div
      ref={pane}
      style={{ "--folders-width": `${shown}px` } as CSSProperties}
      className="relative w-(--folders-width) shrink-0 border-s border-line-subtle"
    >
      <ResizeHandle
        label="Resize the folders"
        className="-start-1"
        width={() => pane.current?.getBoundingClientRect().width ?? shown}
        limits={() => ({ min: leastWidthPx, max: most, collapse: collapsePx })}
        apply={(next) => pane.current?.style.setProperty("--folders-width", `${next}px`)}
        onCommit={keep}
        onCollapse={onHide}
      />
      <div
        ref={setTarget}
        // As in the list beside it, a toast that stays covers no file for good.
        className="h-full overflow-y-auto p-2 group-has-[[data-toasts=panel]_[data-stays]]/side:pb-24"
      />
      <SidebarSlotContext value={slot}>{children}</SidebarSlotContext>
    </div>
  );
}
