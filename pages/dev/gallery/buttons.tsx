/*
 * Lays out the button family for viewing side by side: a grid of variants against sizes, then
 * sections for icons, pending and disabled states, links, pills, icon buttons and tooltips. The
 * grid is generated from the two lists at the top, while the other samples are mostly written out
 * by hand with fixed props. State lives only in Disclosure, a small wrapper that lets each
 * ShowMore sample open and close by itself.
 */
import { useState } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { FloatingPill, FloatingPillButton, PillAction } from "~/pages/ui/floating-pill.tsx";
import { CloseButton, IconButton, RoundButton, SendButton } from "~/pages/ui/icon-button.tsx";
import { AddIcon, DownloadIcon, ExpandIcon, SelectIcon } from "~/pages/ui/icons.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { StateGlyph } from "~/pages/ui/state-glyph.tsx";
import { Tooltip } from "~/pages/ui/tooltip.tsx";
import { GallerySection } from "./frame.tsx";

/**
 * Each entry makes one row of the grid and serves as its React key, its visible label and the
 * variant prop, so the entries must be unique. The const assertion keeps them as literal types,
 * which lets the compiler check each one against what Button accepts.
 */
const variants = [
  "primary",
  "inverse",
  "white",
  "secondary",
  "soft",
  "ghost",
  "quiet",
  "bare",
  "dim",
  "danger",
  "danger-soft",
] as const;
/**
 * Used twice in each grid row, once with text and once icon-only, and a single round button ends
 * the row: 6 + 6 + 1 = 13 cells after the 80px label column. That is the 13 in the grid's column
 * template. A seventh size would make 15 cells, and unless the template grows with it the last
 * cells would slip into the next row. The multiline size is kept out of this list and shown in a
 * narrow box of its own, where its label has to wrap.
 */
const sizes = ["xs", "sm", "row", "body", "md", "lg"] as const;

/**
 * The row wrappers in the grid use display contents, so their cells are laid out by the outer grid
 * and line up across variants. In the pill section each direct child becomes a relative box with a
 * fixed size, which gives anything placed absolutely inside it a local frame instead of the page.
 * The form around the round buttons cancels its submit event, so pressing a submit button there
 * does not reload the gallery.
 */
export function GalleryButtons() {
  return (
    <>
      <GallerySection name="Button: variant × size, xs 28 · sm 32 · md 36 · lg 44, then iconOnly and round">
        <div className="grid w-full grid-cols-[80px_repeat(13,max-content)] items-center gap-x-0.75 gap-y-3 overflow-x-auto p-px">
          {variants.map((variant) => (
            <div key={variant} className="contents">
              <span className="text-meta">{variant}</span>
              {sizes.map((size) => (
                <Button key={size} variant={variant} size={size}>
                  {size}
                </Button>
              ))}
              {sizes.map((size) => (
                <Button key={size} variant={variant} size={size} iconOnly aria-label="Add">
                  <AddIcon />
                </Button>
              ))}
              <Button variant={variant} size="sm" iconOnly round aria-label="Add">
                <AddIcon />
              </Button>
            </div>
          ))}
        </div>
      </GallerySection>
      <GallerySection name="Button with a leading icon, and multiline">
        {sizes.map((size) => (
          <Button key={size} variant="secondary" size={size}>
            <DownloadIcon />
            Download
          </Button>
        ))}
        <div className="w-40">
          <Button variant="secondary" size="multiline">
            A long action label that wraps across lines
          </Button>
        </div>
      </GallerySection>
      <GallerySection name="Button pending and disabled">
        <Button pending>Save changes</Button>
        <Button variant="secondary" size="sm" pending>
          Try again
        </Button>
        <Button variant="inverse" size="xs" pending>
          Save as v3
        </Button>
        <Button disabled>disabled</Button>
        <Button variant="secondary" disabled>
          disabled
        </Button>
      </GallerySection>
      <GallerySection name="Button link">
        <p className="text-meta">
          Not done: the computer went offline. <Button variant="link">Try again</Button>
        </p>
        <Button variant="link">Show details</Button>
      </GallerySection>
      <GallerySection name="ShowMore: opens more in place, as a task card's step count does">
        <Disclosure>3 steps</Disclosure>
        <Disclosure>Show all 9 lines</Disclosure>
      </GallerySection>
      <GallerySection name="ShowMore detail: a row's detail in an ask, as its facts are">
        <Disclosure detail>Details</Disclosure>
        <Disclosure detail>Previews</Disclosure>
      </GallerySection>
      <GallerySection
        name="FloatingPill: raised over the composer's top edge"
        className="*:relative *:h-9 *:w-60"
      >
        <div>
          <FloatingPillButton className="bottom-0 max-w-full max-md:max-w-full">
            <StateGlyph state="needs" label={false} />
            Render the loop needs you
          </FloatingPillButton>
        </div>
        <div>
          <FloatingPill className="bottom-0 max-w-full max-md:max-w-full">
            Removed from the queue
            <PillAction>Undo</PillAction>
          </FloatingPill>
        </div>
      </GallerySection>
      <GallerySection name="IconButton: ghost sm by default, pressed, pending, disabled, secondary md">
        <IconButton size="md" label="Add">
          <AddIcon />
        </IconButton>
        <IconButton label="Expand" shortcut="viewer.expand">
          <ExpandIcon />
        </IconButton>
        <IconButton label="Draw a box" shortcut="motion.box" aria-pressed>
          <SelectIcon />
        </IconButton>
        <IconButton label="Download" pending>
          <DownloadIcon />
        </IconButton>
        <IconButton label="Download" disabled>
          <DownloadIcon />
        </IconButton>
        <IconButton label="Add" variant="secondary" size="md">
          <AddIcon />
        </IconButton>
      </GallerySection>
      <GallerySection name="CloseButton: sm 32, xs 28, corner 20">
        <CloseButton shortcut="panel.back" />
        <CloseButton size="xs" />
        <span className="flex items-center gap-1 rounded-xl bg-fill py-1 ps-3 pe-1">
          render.png
          <CloseButton size="xs" variant="bare" label="Remove render.png" />
        </span>
        <span className="group relative size-16 rounded-2xl bg-fill">
          <CloseButton corner label="Remove tile" />
        </span>
      </GallerySection>
      <GallerySection name="RoundButton and SendButton: sm 32, xs 28">
        <form
          className="flex items-center gap-2 rounded-3xl bg-fill p-2"
          onSubmit={(event) => event.preventDefault()}
        >
          <RoundButton variant="secondary" label="Attach files">
            <AddIcon />
          </RoundButton>
          <RoundButton variant="secondary" size="xs" label="Attach files">
            <AddIcon />
          </RoundButton>
          <RoundButton label="Add">
            <AddIcon />
          </RoundButton>
          <SendButton size="xs" label="Send" />
          <SendButton label="Send" />
          <SendButton arrow="right" label="Continue" />
          <SendButton pending label="Sending" />
          <SendButton disabled label="Send" />
        </form>
      </GallerySection>
      <GallerySection name="Tooltip">
        <Tooltip label="Back to the Blender camera" shortcut="viewer.fit">
          <Button variant="ghost" size="sm">
            Reset view
          </Button>
        </Tooltip>
        <Tooltip label="Finder" side="right">
          <Button variant="secondary" size="sm">
            Right side
          </Button>
        </Tooltip>
      </GallerySection>
    </>
  );
}

interface DisclosureProps {
  /**
   * Counts as false when left out, and goes to ShowMore unchanged.
   */
  readonly detail?: boolean;
  /**
   * Plain text only, used as the label of the control.
   */
  readonly children: string;
}

/**
 * Supplies the state that a controlled ShowMore needs. Each use has its own, so opening "Details"
 * leaves "Previews" as it was.
 */
function Disclosure({ detail = false, children }: DisclosureProps) {
  // Starts closed. The setter is passed straight on as onOpenChange, so ShowMore reports the new
  // value and gets it back as open on the next render.
  const [open, setOpen] = useState(false);
  return (
    <ShowMore open={open} onOpenChange={setOpen} detail={detail}>
      {children}
    </ShowMore>
  );
}
