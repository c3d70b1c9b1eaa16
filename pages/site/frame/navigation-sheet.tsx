/*
 * Lists the site's navigation in a bottom sheet, with the same cards as the header's menus plus
 * the general links. The caller owns the open state: the sheet reports changes through
 * onOpenChange, and so does a click on a card.
 */
import type { ReactNode } from "react";
import { BottomSheet, BottomSheetRoot } from "./bottom-sheet.tsx";
import { AudienceNavCard, ProductNavCard } from "./nav-cards.tsx";
import { productMenuItems, siteAudienceList, siteMenuLinks } from "./navigation.ts";

interface NavigationSheetProps {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
}

/** All that the header's menus hold, in narrow windows. */
export function NavigationSheet({ open, onOpenChange }: NavigationSheetProps) {
  // A router link changes the page without a reload, so the sheet would stay open over the new
  // page if the card didn't close it.
  const close = () => onOpenChange(false);
  // Each optional group brings its own divider below it, so an empty group leaves no stray line
  // above “Explore”.
  return (
    <BottomSheetRoot open={open} onOpenChange={(next) => onOpenChange(next)}>
      <BottomSheet title="Explore Zumo" className="font-display">
        <nav aria-label="Explore Zumo" className="grid gap-2">
          {productMenuItems.length > 0 && (
            <>
              <SheetHeading>Products</SheetHeading>
              {productMenuItems.map((item) => (
                <ProductNavCard key={item.to} item={item} onNavigate={close} />
              ))}
              <hr className="my-2 border-line" />
            </>
          )}
          {siteAudienceList.length > 0 && (
            <>
              <SheetHeading>For You</SheetHeading>
              {siteAudienceList.map((audience) => (
                <AudienceNavCard key={audience.to} audience={audience} onNavigate={close} />
              ))}
              <hr className="my-2 border-line" />
            </>
          )}
          <SheetHeading>Explore</SheetHeading>
          {siteMenuLinks.map((item) => (
            <ProductNavCard key={item.to} item={item} onNavigate={close} />
          ))}
        </nav>
      </BottomSheet>
    </BottomSheetRoot>
  );
}

function SheetHeading({ children }: { readonly children: ReactNode }) {
  return <h2 className="px-1 pb-1 text-sm text-fg-tertiary">{children}</h2>;
}
