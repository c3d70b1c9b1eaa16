import { type KeyboardEvent, type ReactNode, type RefObject, useLayoutEffect, useRef } from "react";
import { shortcutCommands, type ShortcutId } from "~/packages/agreed/shortcuts.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { CloseButton, IconButton } from "~/pages/ui/icon-button.tsx";
import { ChevronDownIcon, ChevronUpIcon, SearchIcon } from "~/pages/ui/icons.tsx";
import { Input } from "~/pages/ui/input.tsx";
import type { TooltipSide } from "~/pages/ui/tooltip.tsx";
import { type FindCount, findCountText } from "./find-count.ts";
import { SideFold } from "./side-fold.tsx";

interface FindBarProps {
  /** The part of the page whose keys open and close the bar. */
  readonly keys: RefObject<Element | null>;
  readonly open: boolean;
  readonly label: string;
  readonly query: string;
  readonly found: FindCount;
  readonly canStep: boolean;
  /** Where tooltips open. */
  readonly side?: TooltipSide;
  /** The bar stands in one with round ends. */
  readonly round?: boolean;
  readonly openShortcut: ShortcutId;
  readonly closeShortcut: ShortcutId;
  readonly onOpen: () => void;
  readonly onClose: () => void;
  readonly onQuery: (query: string) => void;
  readonly onStep: (step: 1 | -1) => void;
  /** More tools, before the one that closes the bar. */
  readonly children?: ReactNode;
}

/** A field that finds words in what is shown; closed, it is a single button. */
export function FindBar(props: FindBarProps) {
  const { keys, open, label, query, found, canStep, side = "bottom", round = false, children } = props;
  const { openShortcut, closeShortcut, onOpen, onClose, onQuery, onStep } = props;
  const bar = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const { scope } = shortcutCommands[openShortcut];
  const show = () => {
    onOpen();
    // Selects the last query also when the bar is open already, so that typing replaces it.
    focusText(field.current);
  };
  useShortcuts(scope, keys, {
    [openShortcut]: show,
    [closeShortcut]: { when: () => open, run: onClose },
  });
  useShortcuts(scope, keys, { [openShortcut]: show }, { hover: true });

  useLayoutEffect(() => {
    if (open) focusText(field.current);
    else if (bar.current?.contains(document.activeElement)) button.current?.focus();
  }, [open]);

  const onKeyDown = (event: KeyboardEvent) => {
    // The space belongs to the text. A viewer around the bar would play or close with it.
    if (event.key === " ") event.stopPropagation();
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (canStep) onStep(event.shiftKey ? -1 : 1);
  };
  return (
    <div ref={bar} className="flex min-w-0 items-center">
      <div
        className={cn(
          "relative h-8 min-w-8 overflow-clip transition-[width] duration-base",
          open ? "w-56" : "w-8 shrink-0",
        )}
      >
        <Input
          ref={field}
          variant="search"
          size="sm"
          shape={round ? "pill" : "default"}
          inert={!open}
          aria-label={label}
          placeholder={label}
          spellCheck={false}
          value={query}
          onChange={({ target }) => onQuery(target.value)}
          onKeyDown={onKeyDown}
          className={cn("transition-opacity", !open && "opacity-0")}
        />
        {!open && (
          <IconButton
            ref={button}
            label={label}
            shortcut={openShortcut}
            side={side}
            round={round}
            onClick={onOpen}
            className="absolute inset-0"
          >
            <SearchIcon />
          </IconButton>
        )}
      </div>
      <SideFold shown={open}>
        <output className="min-w-14 px-2 text-center text-meta whitespace-nowrap tabular-nums">
          {open && findCountText(found)}
        </output>
        <IconButton
          label="Previous match"
          side={side}
          round={round}
          disabled={!canStep}
          onClick={() => onStep(-1)}
        >
          <ChevronUpIcon />
        </IconButton>
        <IconButton
          label="Next match"
          side={side}
          round={round}
          disabled={!canStep}
          onClick={() => onStep(1)}
        >
          <ChevronDownIcon />
        </IconButton>
        {children}
        <CloseButton
          label="Close find"
          shortcut={closeShortcut}
          side={side}
          round={round}
          onClick={onClose}
        />
      </SideFold>
    </div>
  );
}

function focusText(field: HTMLInputElement | null): void {
  field?.focus({ preventScroll: true });
  field?.select();
}
