import { type RefObject, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { clamp } from "~/pages/base/clamp.ts";
import { textOfRangeWithMentions } from "~/pages/message-editor/mention-copy.ts";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { useCopy, useMediaQuery } from "~/pages/ui/hooks.ts";
import { CheckIcon, CopyIcon, ReplyIcon } from "~/pages/ui/icons.tsx";

interface SelectionToolbarProps {
  readonly list: RefObject<HTMLElement | null>;
  readonly onReply: (text: string) => void;
}

interface Place {
  readonly x: number;
  readonly y: number;
  /** There is no room above the selection. */
  readonly isBelow: boolean;
  readonly range: Range;
}

const roomPx = 48;
const sidePx = 80;
const gapPx = 8;
const copiedMs = 1200;

/** Copies the words that are selected in a conversation, or quotes them in the next message. */
export function SelectionToolbar({ list, onReply }: SelectionToolbarProps) {
  const toolbar = useRef<HTMLDivElement>(null);
  const [place, setPlace] = usePlace(list, toolbar);
  const [isCopied, copy] = useCopy(copiedMs);
  const isCoarse = useMediaQuery("(pointer: coarse)");
  if (!place || isCoarse) return null;
  const text = () => textOfRangeWithMentions(place.range).trim();
  const reply = () => {
    const quote = text();
    document.getSelection()?.removeAllRanges();
    setPlace(undefined);
    if (quote) onReply(quote);
  };
  return createPortal(
    <div
      ref={toolbar}
      role="toolbar"
      aria-label="Selected text"
      tabIndex={-1}
      // A press takes neither the focus nor the selection away.
      onMouseDown={(event) => event.preventDefault()}
      style={{ left: place.x, top: place.y }}
      className={cn(
        "fixed z-popup flex -translate-x-1/2 animate-fade rounded-full bg-raised p-0.5 shadow-ui-overlay",
        !place.isBelow && "-translate-y-full",
      )}
    >
      <Button variant="ghost" size="xs" round onClick={() => copy(text())}>
        {isCopied ? <CheckIcon /> : <CopyIcon />}
        {isCopied ? "Copied" : "Copy"}
      </Button>
      <Button variant="ghost" size="xs" round onClick={reply}>
        <ReplyIcon />
        Reply
      </Button>
    </div>,
    document.body,
  );
}

/** Where the toolbar stands: beside the selection, once the press that makes it is over. */
function usePlace(list: RefObject<HTMLElement | null>, toolbar: RefObject<HTMLElement | null>) {
  const [place, setPlace] = useState<Place>();
  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    let frame = 0;
    let isPressed = false;
    const update = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() =>
        setPlace(list.current ? placeOfSelection(list.current) : undefined),
      );
    };
    const updateUnlessPressed = () => {
      if (!isPressed) update();
    };
    const press = ({ target }: PointerEvent) => {
      if (target instanceof Node && toolbar.current?.contains(target)) return;
      isPressed = true;
      setPlace(undefined);
      // A press on something without text, such as a button, leaves the selection as it is unless it is cleared here.
      if (list.current && placeOfSelection(list.current) && !list.current.contains(target as Node))
        document.getSelection()?.removeAllRanges();
    };
    const release = () => {
      if (isPressed) update();
      isPressed = false;
    };
    document.addEventListener("pointerdown", press, { signal, capture: true });
    for (const type of ["pointerup", "pointercancel"] as const)
      document.addEventListener(type, release, { signal, capture: true });
    document.addEventListener("selectionchange", updateUnlessPressed, { signal });
    list.current?.addEventListener("scroll", updateUnlessPressed, { signal, passive: true });
    window.addEventListener("resize", update, { signal });
    return () => {
      leaving.abort();
      cancelAnimationFrame(frame);
    };
  }, [list, toolbar]);
  return [place, setPlace] as const;
}

function placeOfSelection(list: HTMLElement): Place | undefined {
  const selection = document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (!range || range.collapsed || !list.contains(range.commonAncestorContainer)) return undefined;
  const selected = range.getBoundingClientRect();
  const view = list.getBoundingClientRect();
  if (selected.bottom < view.top || selected.top > view.bottom) return undefined;
  const isBelow = selected.top - view.top < roomPx;
  const middle = (selected.left + selected.right) / 2;
  return {
    x: clamp(middle, view.left + sidePx, view.right - sidePx),
    y: isBelow ? Math.min(selected.bottom, view.bottom) + gapPx : selected.top - gapPx,
    isBelow,
    range: range.cloneRange(),
  };
}
