import { type ReactNode, type RefObject, useRef, useState } from "react";
import { clamp } from "~/pages/base/clamp.ts";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { Filmstrip } from "~/pages/ui/media/filmstrip.tsx";
import { useFullscreenElement } from "~/pages/ui/use-fullscreen-element.ts";
import { CannotShowNotice } from "../cannot-show-notice.tsx";
import { Opening } from "../opening.tsx";
import { previewSizeLimit, usePdf } from "../pdf/use-pdf.ts";
import { stopShortcutKey } from "../stop-shortcut-key.ts";
import { useDeckFocus } from "./deck-focus.ts";
import { DeckToolbar } from "./deck-toolbar.tsx";
import { nextShownSlide, readDeck, slideLabel, type SlideDeck } from "./slide-deck.ts";
import { SlideGrid } from "./slide-grid.tsx";
import { SlideStage } from "./slide-stage.tsx";
import { SlideThumbnail } from "./slide-thumbnail.tsx";
import { useThumbnails } from "./slide-thumbnails.ts";
import { type DeckSource, useSpeakerNotes } from "./use-speaker-notes.ts";

export interface DeckView {
  /** The first one is 1. */
  readonly slide: number;
  /** All slides are shown at once. */
  readonly grid: boolean;
}

interface SlideDeckViewerProps {
  /** The deck as a PDF. */
  readonly url: string;
  readonly name: string;
  readonly size: bigint;
  /** The presentation itself, which alone holds the speaker notes. */
  readonly original: DeckSource | undefined;
  /** Whose keys step through the slides; the viewer's own when there is none. */
  readonly keys?: RefObject<HTMLElement | null> | undefined;
  /** What is shown, for a caller that decides it. */
  readonly view?: DeckView | undefined;
  readonly onView?: ((view: DeckView) => void) | undefined;
  /** Lies over the slide. A deck with it isn't for presenting. */
  readonly renderSheet?: ((slide: number) => ReactNode) | undefined;
  /** How many notes each slide has. */
  readonly noted?: ReadonlyMap<number, number> | undefined;
}

/** A presentation, slide by slide. */
export function SlideDeckViewer({ url, size, ...props }: SlideDeckViewerProps) {
  const isTooLarge = size > previewSizeLimit;
  const deck = usePdf({ url: isTooLarge ? undefined : url }, readDeck);
  if (isTooLarge) return <CannotShowNotice>This file is too large to preview.</CannotShowNotice>;
  if (deck === "failed") return <CannotShowNotice />;
  if (!deck) return <Opening name={props.name} />;
  return <Deck key={deck.document.fingerprints[0]} deck={deck} {...props} />;
}

type DeckProps = Omit<SlideDeckViewerProps, "url" | "size"> & { readonly deck: SlideDeck };

function Deck({ deck, name, original, keys, view, onView, renderSheet, noted }: DeckProps) {
  const { count, titles, aspect } = deck;
  const root = useRef<HTMLDivElement>(null);
  const filmstrip = useRef<HTMLDivElement>(null);
  const present = useRef<HTMLButtonElement>(null);
  const [stage, setStage] = useState<HTMLDivElement | null>(null);
  const [ownView, setOwnView] = useState<DeckView>({ slide: 1, grid: false });
  const { grid: isGrid, slide: wantedSlide } = view ?? ownView;
  const slide = clamp(wantedSlide, 1, count);
  const show = (next: Partial<DeckView>) => {
    const shown = { slide, grid: isGrid, ...next };
    setOwnView(shown);
    onView?.(shown);
  };
  const [hasNotesOpen, setNotesOpen] = useState(false);
  const isPresenting = useFullscreenElement(stage);
  const notes = useSpeakerNotes(original, count);
  const hasNotes = notes?.some((one) => one.notes !== "") ?? false;
  const isHidden = (number: number) => notes?.[number - 1]?.hidden ?? false;
  const label = slideLabel(slide, { title: titles[slide - 1], hidden: isHidden(slide), of: count });
  useThumbnails(filmstrip, deck, "0px 600px", true);
  useDeckFocus(root, stage, present, { isGrid, isPresenting });

  /** Goes to a slide, or, when presenting, to the first from there on that isn't hidden. */
  const go = (to: number, step: 1 | -1) =>
    show({
      slide: (isPresenting ? nextShownSlide(to, step, count, isHidden) : clamp(to, 1, count)) ?? slide,
    });
  const stepBy = (step: 1 | -1) => go(slide + step, step);
  const open = (number: number) => show({ slide: number, grid: false });
  const toggleGrid = () => show({ grid: !isGrid });
  const canPresent = document.fullscreenEnabled && !renderSheet;
  const toggleNotes = () => setNotesOpen(!hasNotesOpen);
  const togglePresenting = () => {
    // A refusal leaves everything as it is.
    if (isPresenting) document.exitFullscreen().catch(() => {});
    else
      stage?.requestFullscreen().then(
        () => stage.focus(),
        () => {},
      );
  };

  const previous = { run: () => stepBy(-1) };
  const next = { run: () => stepBy(1) };
  useShortcuts("deck", keys ?? root, {
    "deck.previous": { ...previous, when: isForSlides },
    "deck.next": { ...next, when: isForSlides },
    "deck.first": () => go(1, 1),
    "deck.last": () => go(count, -1),
    "deck.grid": { when: () => !isPresenting, run: toggleGrid },
    "deck.present": { when: () => canPresent && !isGrid, run: togglePresenting },
    "deck.speakerNotes": { when: () => hasNotes && !isGrid, run: toggleNotes },
    "deck.back": { when: () => isGrid, run: () => show({ grid: false }) },
  });
  useShortcuts(
    "deck",
    root,
    { "deck.previous": { ...previous, when: isSideways }, "deck.next": { ...next, when: isSideways } },
    { hover: true },
  );

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it only hears the keys of what it holds
    <div
      ref={root}
      role="group"
      aria-label={name}
      onKeyDown={stopShortcutKey}
      className="flex h-full flex-col bg-stage"
    >
      {isGrid ? (
        <SlideGrid deck={deck} current={slide} isHidden={isHidden} noted={noted} onOpen={open} />
      ) : (
        <SlideStage
          ref={setStage}
          deck={deck}
          slide={slide}
          label={label}
          filmstrip={filmstrip}
          isPresenting={isPresenting}
          notes={hasNotesOpen && hasNotes && !isPresenting ? notes?.[slide - 1]?.notes : undefined}
          onStep={stepBy}
          overlay={isPresenting ? undefined : renderSheet?.(slide)}
        />
      )}
      <output className="sr-only">{label}</output>
      <DeckToolbar
        slide={slide}
        count={count}
        isGrid={isGrid}
        hasNotesOpen={hasNotes ? hasNotesOpen : undefined}
        canPresent={canPresent}
        presentButton={present}
        onStep={stepBy}
        onNotes={toggleNotes}
        onGrid={toggleGrid}
        onPresent={togglePresenting}
      />
      <Filmstrip
        ref={filmstrip}
        aria-label="All slides"
        groups={[
          {
            items: Array.from({ length: count }, (_, index) => {
              const hidden = isHidden(index + 1);
              return {
                id: String(index + 1),
                label: slideLabel(index + 1, { title: titles[index], hidden }),
                aspect,
                thumb: <SlideThumbnail slide={index + 1} hidden={hidden} notes={noted?.get(index + 1)} />,
              };
            }),
          },
        ]}
        current={String(slide)}
        onSelect={(id) => open(Number(id))}
      />
    </div>
  );
}

/** Speaker notes scroll with the keys that go up and down. */
function isForSlides(event: KeyboardEvent, combo: string): boolean {
  const isInNotes = event.target instanceof Element && event.target.closest("[data-speaker-notes]") !== null;
  return isSideways(event, combo) || !isInNotes;
}

function isSideways(_event: KeyboardEvent, combo: string): boolean {
  return combo === "ArrowLeft" || combo === "ArrowRight";
}
