import type { ReactNode } from "react";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { ChevronDownIcon, ChevronUpIcon } from "~/pages/ui/icons.tsx";

interface NotesPanelProps {
  /** The notes of this round. */
  readonly count: number;
  readonly list: ReactNode;
  readonly foot: ReactNode;
}

/** The notes beside the picture, or under it where it is narrow. */
export function NotesPanel({ count, list, foot }: NotesPanelProps) {
  return (
    <section
      aria-label="Notes"
      className="flex min-h-0 w-75 shrink-0 flex-col border-s border-line-subtle @max-[760px]:h-[36%] @max-[760px]:w-full @max-[760px]:border-s-0 @max-[760px]:border-t"
    >
      <h3 className="flex items-baseline gap-1.5 px-4 pt-3 pb-1 text-row-title">
        Notes
        {count > 0 && <span className="text-meta tabular-nums">{count}</span>}
      </h3>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">{list}</div>
      <div className="grid shrink-0 gap-2 border-t border-line-subtle p-3">{foot}</div>
    </section>
  );
}

interface NotesDrawerProps extends Omit<NotesPanelProps, "count"> {
  readonly isOpen: boolean;
  readonly onOpen: (isOpen: boolean) => void;
  /** How the notes stand, in a few words. */
  readonly summary: string;
  readonly action: ReactNode;
}

/** The notes in a small window, where they open over the width of it. */
export function NotesDrawer({ isOpen, onOpen, summary, action, list, foot }: NotesDrawerProps) {
  return (
    <section
      aria-label="Notes"
      // The picture keeps what the notes don't need.
      className="flex max-h-1/2 min-h-0 shrink-0 flex-col border-t border-line-subtle"
    >
      <div className="flex items-center gap-2 px-2 py-1">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => onOpen(!isOpen)}
          className="min-h-11 min-w-0 flex-1 truncate px-2 text-start text-sm"
        >
          <b className="font-medium">Notes</b>
          <span className="text-fg-secondary">{summary}</span>
        </button>
        {action}
        <IconButton label={isOpen ? "Close notes" : "Open notes"} onClick={() => onOpen(!isOpen)}>
          {isOpen ? <ChevronDownIcon /> : <ChevronUpIcon />}
        </IconButton>
      </div>
      {isOpen && (
        <>
          <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">{list}</div>
          <div className="grid shrink-0 gap-2 border-t border-line-subtle p-3">{foot}</div>
        </>
      )}
    </section>
  );
}
