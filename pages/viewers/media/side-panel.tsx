import { type ReactNode, useState } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";

interface SidePanelProps<Side extends string> {
  /** What shows; nothing while the panel is closed. */
  readonly side: Side | undefined;
  readonly label: (side: Side) => string;
  readonly onClose: () => void;
  readonly content: (side: Side) => ReactNode;
}

/** Tells more beside what a person looks at. While it closes, it keeps what it showed. */
export function SidePanel<Side extends string>({ side, label, onClose, content }: SidePanelProps<Side>) {
  const [last, setLast] = useState(side);
  if (side !== undefined && side !== last) setLast(side);
  if (last === undefined) return null;
  const isShown = side !== undefined;
  const name = label(last);
  return (
    <aside
      aria-label={name}
      inert={!isShown}
      data-shown={isShown || undefined}
      className={cn(
        "relative shrink-0 overflow-hidden transition-[width] duration-base",
        isShown ? "w-80" : "w-0",
        "max-sm:absolute max-sm:inset-y-0 max-sm:end-0 max-sm:z-10 max-sm:max-w-full max-sm:bg-panel",
      )}
    >
      <div className="flex h-full w-80 flex-col border-s border-line-subtle">
        <header className="flex h-(--bar-height) shrink-0 items-center justify-between ps-4 pe-2">
          <h2 className="text-row-title">{name}</h2>
          <CloseButton label={`Close ${name.toLowerCase()}`} onClick={onClose} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-4">{content(last)}</div>
      </div>
    </aside>
  );
}
