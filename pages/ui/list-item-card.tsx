/*
 * Draws a row with a picture, a name, and optionally a tag, a second line and a menu. One empty
 * button is stretched over the row and the visible parts are its siblings, so controls in the menu
 * are not nested inside another button. The button has no text, which is why it needs `label`.
 */
import type { ReactNode } from "react";

interface ListItemCardProps {
  readonly name: string;
  readonly tag?: ReactNode;
  /**
   * Undefined leaves the second line out; an empty string still draws an empty one.
   */
  readonly line?: string;
  readonly picture: ReactNode;
  /** The name of the button that the whole item is. */
  readonly label: string;
  readonly onOpen: () => void;
  readonly menu?: ReactNode;
}

/** An item with a picture that opens wherever it is pressed, save for its menu. */
export function ListItemCard({ name, tag, line, picture, label, onOpen, menu }: ListItemCardProps) {
  // The order counts: picture and menu are positioned and follow the button, so they are painted
  // over it. The picture lets presses through to the button, while the menu takes its own.
  return (
    <div className="group film flex items-center gap-3 rounded-2xl p-2 over:film-state-hover has-focus-visible:film-state-hover has-data-popup-open:film-state-hover">
      <button
        type="button"
        aria-label={label}
        onClick={onOpen}
        className="absolute inset-0 cursor-pointer rounded-2xl"
      />
      <span className="pointer-events-none relative grid size-14 shrink-0 grid-rows-1 place-items-center overflow-hidden rounded-xl *:size-full [&>img]:object-cover has-[img]:after:absolute has-[img]:after:inset-0 has-[img]:after:rounded-xl has-[img]:after:shadow-ui-media-edge has-[img]:after:content-['']">
        {picture}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5">
          <span title={name} className="truncate text-row-title">
            {name}
          </span>
          {tag}
        </span>
        {line !== undefined && (
          <span title={line} className="block truncate text-xs text-fg-secondary">
            {line}
          </span>
        )}
      </span>
      {menu !== undefined && (
        <span className="relative pointer-fine:opacity-0 pointer-fine:group-hover:opacity-100 pointer-fine:group-has-focus-visible:opacity-100 pointer-fine:group-has-data-popup-open:opacity-100">
          {menu}
        </span>
      )}
    </div>
  );
}
