import { type ReactNode, type RefObject, useEffect, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { takeFreeFocus } from "~/pages/ui/focus/take-free-focus.ts";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { Popover, PopoverContent } from "~/pages/ui/popover.tsx";

/** Where a form stands. */
export interface FormPlace {
  /** Marks what it is about, in the picture or on the timeline. */
  readonly anchor: Element;
  /** The piece's view, and the picture in it, which a form about something in the picture doesn't leave. */
  readonly view: HTMLElement | null;
  readonly screen: HTMLElement | null;
  /** There is room only for a sheet. */
  readonly isNarrow: boolean;
}

interface FormPopoverProps {
  readonly label: string;
  readonly head: ReactNode;
  readonly place: FormPlace;
  /** It stands over the whole timeline, not under something in the picture. */
  readonly above: boolean;
  /** It came back by itself, with words that couldn't be kept: only who means to closes it. */
  readonly isReturned: boolean;
  /** May be used while the form is open. */
  readonly keeps?: RefObject<Element | null> | undefined;
  readonly field: RefObject<HTMLTextAreaElement | null>;
  /** Who turns to something else hasn't given up what they wrote. */
  readonly onClose: (isGivenUp: boolean) => void;
  readonly children: ReactNode;
}

/** A small form beside what it is about. */
export function FormPopover(props: FormPopoverProps) {
  const { label, head, place, above, isReturned, keeps, field, onClose, children } = props;
  const { anchor, view, screen, isNarrow } = place;
  const [side] = useState<"top" | "bottom">(() =>
    above || !hasRoomBelow(anchor, screen) ? "top" : "bottom",
  );
  // When the form closes, the focus returns to the piece, whose keys then work again.
  useEffect(() => () => takeFreeFocus(screen), [screen]);
  return (
    <Popover
      open
      onOpenChange={(_open, { event, reason }) => {
        const target = event instanceof FocusEvent ? event.relatedTarget : event.target;
        const isKept = isReturned || (target instanceof Node && keeps?.current?.contains(target));
        if (reason === "escape-key" || !isKept) onClose(reason === "escape-key");
      }}
    >
      <PopoverContent
        label={label}
        side={side}
        align={above ? "center" : "start"}
        distance={above ? 12 : 10}
        anchor={above ? overTimeline(anchor) : anchor}
        within={above ? view : screen}
        sheet={isNarrow}
        // A form that opens again by itself must not take the focus from where the person is by now.
        initialFocus={
          isReturned ? () => (document.activeElement?.contains(screen) ?? false) && field.current : field
        }
        finalFocus={false}
        passThrough
        className="w-80 p-3"
      >
        <div className="grid gap-2">
          <div className="flex min-h-7 items-center gap-2 text-sm">
            {head}
            <CloseButton size="xs" className="-me-1 ms-auto" onClick={() => onClose(true)} />
          </div>
          {children}
        </div>
      </PopoverContent>
    </Popover>
  );
}

/** About as high as a form is, with its distance and a margin. */
const formRoom = 150;

/** Where neither side has room, a form below covers what it is about. */
function hasRoomBelow(anchor: Element, screen: Element | null): boolean {
  if (!screen) return true;
  const [own, all] = [anchor.getBoundingClientRect(), screen.getBoundingClientRect()];
  return all.bottom - own.bottom >= formRoom || own.top - all.top < formRoom;
}

const halfWidth = 160;

/** The upper edge of the timeline, at the moment of a mark on it. */
function overTimeline(mark: Element) {
  return {
    contextElement: mark,
    getBoundingClientRect(): DOMRect {
      const { left, right, top } = mark.closest("section")!.getBoundingClientRect();
      const x = clamp(mark.getBoundingClientRect().x, left + halfWidth, right - halfWidth);
      return new DOMRect(x, top, 0, 0);
    },
  };
}
