/*
 * Draws the header's two dropdowns of navigation cards from the lists in navigation.ts. An empty
 * list, as when its site flag is off, leaves out the whole menu with its button. Both go through
 * CardMenu and differ in label, columns and cards.
 */
import type { ReactNode, RefObject } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronDownIcon, iconSize } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuTrigger } from "~/pages/ui/menu.tsx";
import { AudienceNavCard, ProductNavCard } from "./nav-cards.tsx";
import { productMenuItems, siteAudienceList } from "./navigation.ts";

interface CardMenusProps {
  /** The menus open below the whole of it. */
  readonly header: RefObject<HTMLElement | null>;
}

export function CardMenus({ header }: CardMenusProps) {
  return (
    <>
      {productMenuItems.length > 0 && (
        <CardMenu label="Products" header={header} className="sm:grid-cols-2">
          {productMenuItems.map((item) => (
            <ProductNavCard key={item.to} item={item} menu />
          ))}
        </CardMenu>
      )}
      {siteAudienceList.length > 0 && (
        <CardMenu label="For You" header={header} className="sm:grid-cols-2 lg:grid-cols-3">
          {siteAudienceList.map((audience) => (
            <AudienceNavCard key={audience.to} audience={audience} menu />
          ))}
        </CardMenu>
      )}
    </>
  );
}

/**
 * Takes over the header ref, which CardMenus passes on unchanged to both menus.
 */
interface CardMenuProps extends CardMenusProps {
  readonly label: string;
  readonly className: string;
  readonly children: ReactNode;
}

function CardMenu({ label, header, className, children }: CardMenuProps) {
  // Anchoring to the header instead of the button centers the panel under the whole bar. Its width
  // is the smaller of 64rem and the window less 3rem: at 16px per rem, a window of 800px gives
  // 752px, not 1024px.
  return (
    <Menu>
      <MenuTrigger render={<Button variant="ghost" size="lg" className="group/menu" />}>
        {label}{" "}
        <ChevronDownIcon
          size={iconSize.sm}
          aria-hidden
          className="transition-[rotate] group-data-popup-open/menu:rotate-180"
        />
      </MenuTrigger>
      <MenuContent
        aria-label={label}
        anchor={header}
        align="center"
        className={cn(
          "hub grid w-[min(64rem,calc(100vw-3rem))] auto-rows-fr gap-2 rounded-3xl p-2",
          className,
        )}
      >
        {children}
      </MenuContent>
    </Menu>
  );
}
