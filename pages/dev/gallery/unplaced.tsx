/*
 * Lays out gallery sections for a compact footer, a coming-soon panel, a scheduled list, an AR
 * link and a dialog that grows out of its button. The first four hold no state here. The dialog
 * keeps its open flag in React but hands its starting point over through the root element, as a
 * data attribute and two CSS variables. A press writes those to the root first and opens the
 * dialog after, and the attribute comes off again once closing has finished.
 */
import { type MouseEvent, useState } from "react";
import { ScheduledList } from "~/pages/files/workbench/scheduled-list.tsx";
import { CompactSiteFooter } from "~/pages/site/frame/site-footer.tsx";
import { ComingSoon } from "~/pages/site/pieces/info-page.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { chipVariants } from "~/pages/ui/chip.tsx";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { ArLink } from "~/pages/viewers/model3d/ar-link.tsx";
import { GallerySection } from "./frame.tsx";

/** Pieces that are there for pages to come: no page shows them yet. */
export function GalleryUnplaced() {
  return (
    <>
      <GallerySection name="Compact site footer" className="block">
        <CompactSiteFooter />
      </GallerySection>
      <GallerySection name="Coming soon" className="block">
        <ComingSoon />
      </GallerySection>
      <GallerySection name="Scheduled in the main chat" className="block max-w-md">
        <ScheduledList />
      </GallerySection>
      <GallerySection name="View in AR">
        <ArLink href="#" className={chipVariants({ pressable: true })} />
      </GallerySection>
      <WelcomeDialog />
    </>
  );
}

/** As on the website's home page, which marks its root and names the point. */
function WelcomeDialog() {
  const [isOpen, setOpen] = useState(false);
  // Both are live views of the html element, so a write through them changes the page at once,
  // without a React render.
  const { dataset, style } = document.documentElement;
  const open = ({ currentTarget }: MouseEvent<HTMLElement>): void => {
    // The point is the button's center in viewport pixels: left 100 and width 120 give 160px, top
    // 40 and height 32 give 56px.
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    dataset["welcome"] = "";
    style.setProperty("--dialog-from-x", `${left + width / 2}px`);
    style.setProperty("--dialog-from-y", `${top + height / 2}px`);
    setOpen(true);
  };
  return (
    <GallerySection name="Dialog that grows from its button">
      <Button variant="secondary" onClick={open}>
        Grow a dialog
      </Button>
      <Dialog
        open={isOpen}
        onOpenChange={setOpen}
        onOpenChangeComplete={(isShown) => {
          // This runs when opening ends too, so the check keeps the mark until the dialog is gone.
          // The two variables stay and are overwritten by the next press.
          if (!isShown) delete dataset["welcome"];
        }}
        title="From where you pressed"
        size="sm"
      >
        <p className="text-sm text-fg-secondary">It goes back there when it closes.</p>
      </Dialog>
    </GallerySection>
  );
}
