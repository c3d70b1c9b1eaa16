import { Link, useRouterState } from "@tanstack/react-router";
import { type ReactNode, type RefObject, useRef, useState } from "react";
import { BrandLogoLink } from "~/pages/ui/brand-logo-link.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { ChevronDownIcon, iconSize, MenuIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuTrigger } from "~/pages/ui/menu.tsx";
import { BottomSheet, BottomSheetRoot, BottomSheetTrigger } from "./bottom-sheet.tsx";
import { AudienceNavCard, ProductNavCard } from "./nav-cards.tsx";
import { productMenuItems, siteAudienceList, siteMenuLinks } from "./navigation.ts";

interface SiteHeaderProps {
  /** Over the documentation only the logo stays, at the top of the window. */
  readonly docs?: boolean;
}

export function SiteHeader({ docs = false }: SiteHeaderProps) {
  const header = useRef<HTMLElement>(null);
  const isLoading = useRouterState({ select: ({ status }) => status === "pending" });
  return (
    <header
      ref={header}
      aria-label="Zumo"
      className={cn(
        "z-10 flex w-full items-center justify-between gap-4 px-5 pt-6 pb-4 md:px-8",
        // The desktop window has no title bar of its own: its buttons lie over the page.
        "in-data-desktop:titlebar-drag in-data-desktop:pt-[max(24px,calc(env(titlebar-area-height,28px)+8px))]",
        docs
          ? "sticky top-0 bg-canvas md:px-[max(32px,calc((100%-80rem)/2+32px))]"
          : "relative mx-auto max-w-7xl",
      )}
    >
      <a
        href="#main-content"
        className="fixed start-3 top-3 z-toast -translate-y-20 rounded-full bg-inverse px-4 py-2 text-sm font-medium text-fg-inverse focus:translate-y-0"
      >
        Skip to content
      </a>
      <span className="flex min-h-11 -translate-y-1 items-center">
        <BrandLogoLink />
      </span>
      {!docs && <Navigation header={header} />}
      {isLoading && (
        <p
          role="status"
          className="pointer-events-none fixed end-5 bottom-5 z-toast animate-fade rounded-full bg-inverse px-4 py-2 text-sm text-fg-inverse"
        >
          Opening page…
        </p>
      )}
    </header>
  );
}

function Navigation({ header }: { readonly header: RefObject<HTMLElement | null> }) {
  return (
    <nav
      aria-label="Primary navigation"
      className="flex items-center gap-1 [&_a[aria-current=page]]:text-accent-fg"
    >
      <div className="flex items-center gap-1 max-md:hidden">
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
        {siteMenuLinks.map(({ label, to }) => (
          <Button key={to} variant="ghost" size="lg" render={<Link to={to} />}>
            {label}
          </Button>
        ))}
      </div>
      <SheetNavigation />
    </nav>
  );
}

interface CardMenuProps {
  readonly label: string;
  readonly header: RefObject<HTMLElement | null>;
  readonly className: string;
  readonly children: ReactNode;
}

function CardMenu({ label, header, className, children }: CardMenuProps) {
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

/** All that the menus hold, in narrow windows. */
function SheetNavigation() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <BottomSheetRoot open={isOpen} onOpenChange={(next) => setOpen(next)}>
      <BottomSheetTrigger
        render={
          <Button variant="ghost" size="lg" iconOnly aria-label="Explore Zumo" className="-me-3 md:hidden">
            <MenuIcon />
          </Button>
        }
      />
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
