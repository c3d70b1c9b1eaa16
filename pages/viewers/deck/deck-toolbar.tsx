/*
 * Draws the row of buttons under a deck: stepping, notes, grid and presenting. It keeps no state;
 * the owner passes in the position and the modes, and each click only calls back, so a button
 * changes once new props arrive.
 */
import type { Ref } from "react";
import { IconButton } from "~/pages/ui/icon-button.tsx";
import { BackIcon, DeckFileIcon, ForwardIcon, GridIcon, NotesIcon } from "~/pages/ui/icons.tsx";

interface DeckToolbarProps {
  /**
   * Counts from 1 to `count`. Both ends disable their step button, so `onStep` isn't called from
   * here to go past them.
   */
  readonly slide: number;
  readonly count: number;
  readonly isGrid: boolean;
  /** Whether the speaker notes are open; nothing when there are none. */
  readonly hasNotesOpen: boolean | undefined;
  /**
   * When false, the button isn't rendered at all and `presentButton` has no element to point to.
   */
  readonly canPresent: boolean;
  readonly presentButton: Ref<HTMLButtonElement>;
  readonly onStep: (step: 1 | -1) => void;
  readonly onNotes: () => void;
  readonly onGrid: () => void;
  readonly onPresent: () => void;
}

/**
 * An invisible `count / count` shares one grid cell with the visible position and reserves its
 * width. With 12 slides the cell is as wide as `12 / 12` from the start, so the buttons don't
 * shift when 9 becomes 10. Notes and presenting are disabled while the grid is open, but the
 * grid's own button stays enabled as the way back.
 */
export function DeckToolbar(props: DeckToolbarProps) {
  const { slide, count, isGrid, hasNotesOpen, presentButton, onStep, onNotes, onGrid, onPresent } = props;
  return (
    <div
      role="toolbar"
      aria-label="Slides"
      className="flex shrink-0 items-center justify-center gap-0.5 pt-2"
    >
      <IconButton
        label="Previous slide"
        shortcut="deck.previous"
        side="top"
        disabled={slide === 1}
        onClick={() => onStep(-1)}
      >
        <BackIcon />
      </IconButton>
      <span className="grid px-1 text-center text-sm text-fg-secondary tabular-nums *:[grid-area:1/1]">
        <span aria-hidden className="invisible">
          {count} / {count}
        </span>
        <span>
          {slide} / {count}
        </span>
      </span>
      <IconButton
        label="Next slide"
        shortcut="deck.next"
        side="top"
        disabled={slide === count}
        onClick={() => onStep(1)}
      >
        <ForwardIcon />
      </IconButton>
      <span aria-hidden className="mx-1.5 h-4 w-px bg-line" />
      {hasNotesOpen !== undefined && (
        <IconButton
          label="Speaker notes"
          shortcut="deck.speakerNotes"
          side="top"
          aria-pressed={hasNotesOpen}
          disabled={isGrid}
          onClick={onNotes}
        >
          <NotesIcon />
        </IconButton>
      )}
      <IconButton label="All slides" shortcut="deck.grid" side="top" aria-pressed={isGrid} onClick={onGrid}>
        <GridIcon />
      </IconButton>
      {props.canPresent && (
        <IconButton
          ref={presentButton}
          label="Present"
          shortcut="deck.present"
          side="top"
          disabled={isGrid}
          onClick={onPresent}
        >
          <DeckFileIcon />
        </IconButton>
      )}
    </div>
  );
}
