import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";

interface SidePanelProps<Side extends string> {
  /** What shows; nothing while the panel is closed. */
  readonly side: Side | undefined;
  readonly label: (side: Side) => string;
  readonly onClose: () => void;
  readonly content: (side: Side) => ReactNode;
}

/** The row that a side panel shares with what it tells about; where that has no room for both, the panel covers it. */
export const sidePanelRowClass = "@container relative flex min-h-0";

/** Tells more beside what a person looks at. While it closes, it keeps what it showed. */
export function SidePanel<Side extends string>({ side, label, onClose, content }: SidePanelProps<Side>) {
  const [last, setLast] = useState(side);
  if (side !== undefined && side !== last) setLast(side);
  const isShown = side !== undefined;
  const panel = useRef<HTMLElement>(null);
  const opener = useRef<Element>(null);
  const wasShown = useRef(isShown);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    const isOpening = isShown && !wasShown.current;
    wasShown.current = isShown;
    // What led here is gone, such as a file's editor, so the keys go on from the panel.
    if (isOpening && focused === document.body) panel.current?.focus({ preventScroll: true });
    if (isShown) opener.current = focused;
    else if (panel.current?.contains(focused) && opener.current instanceof HTMLElement)
      opener.current.focus({ preventScroll: true });
  }, [isShown]);
  if (last === undefined) return null;
  const name = label(last);
  return (
    <aside
      ref={panel}
      tabIndex={-1}
      aria-label={name}
      inert={!isShown}
      data-shown={isShown || undefined}
      className={cn(
        "relative shrink-0 overflow-hidden outline-none transition-[width] duration-base",
        isShown ? "w-80" : "w-0",
        "@max-lg:absolute @max-lg:inset-y-0 @max-lg:end-0 @max-lg:z-10 @max-lg:bg-panel",
        isShown && "@max-md:w-full",
      )}
    >
      <div className="flex h-full w-80 flex-col border-s border-line-subtle @max-md:w-[100cqw] @max-md:border-s-0">
        <header className="flex h-(--bar-height) shrink-0 items-center justify-between ps-4 pe-2">
          <h2 className="text-row-title">{name}</h2>
          <CloseButton label={`Close ${name.toLowerCase()}`} onClick={onClose} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-4">{content(last)}</div>
      </div>
    </aside>
  );
}
