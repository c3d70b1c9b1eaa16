/*
 * Draws the bar above public pages: skip link, logo, navigation and a notice while the router is
 * pending. Wide windows get menus and links in the bar, narrow ones a button that loads a sheet.
 * SiteHeader owns the header ref and hands it through Navigation to the lazily loaded CardMenus.
 * PageStart listens to the router and moves focus after a change of path.
 */
import { Link, useRouter, useRouterState } from "@tanstack/react-router";
import { lazy, type RefObject, Suspense, useEffect, useRef, useState } from "react";
import { BrandLogoLink } from "~/pages/ui/brand-logo-link.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import { MenuIcon } from "~/pages/ui/icons.tsx";
import { productMenuItems, siteAudienceList, siteMenuLinks } from "./navigation.ts";

/**
 * With both lists empty, CardMenus is never rendered, so its chunk is never requested.
 */
const hasMenus = productMenuItems.length > 0 || siteAudienceList.length > 0;
/**
 * lazy needs a default export, so the named one is wrapped. It stays at module level because a new
 * lazy type on each render would remount the menus.
 */
const CardMenus = lazy(async () => ({ default: (await import("./card-menus.tsx")).CardMenus }));

interface SiteHeaderProps {
  /** Over the documentation only the logo stays, at the top of the window. */
  readonly docs?: boolean;
}

export function SiteHeader({ docs = false }: SiteHeaderProps) {
  const header = useRef<HTMLElement>(null);
  // Selecting a boolean limits re-renders to the moments when pending starts or ends.
  const isLoading = useRouterState({ select: ({ status }) => status === "pending" });
  // PageStart comes first, so that after it takes focus the next Tab reaches the skip link.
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
      <PageStart />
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

/** Whoever followed a link goes on from the top of the page that it opened, and hears the page's name. */
function PageStart() {
  const router = useRouter();
  const start = useRef<HTMLSpanElement>(null);
  // The arrow returns the unsubscribe function, which React runs on unmount.
  useEffect(
    () =>
      router.subscribe("onRendered", ({ fromLocation, toLocation, pathChanged }) => {
        // First loads and moves within one path leave focus alone. Going from "/pricing" to
        // "/#request-invite" focuses that section, made focusable by tabIndex; without a match,
        // the hidden span takes focus with the new title. Scrolling is left as it is.
        const name = start.current;
        if (!fromLocation || !pathChanged || !name) return;
        name.textContent = document.title;
        const section = document.getElementById(toLocation.hash);
        if (section) section.tabIndex = -1;
        (section ?? name).focus({ preventScroll: true });
      }),
    [router],
  );
  return <span ref={start} tabIndex={-1} className="sr-only" />;
}

/**
 * The two halves switch at the same md breakpoint, so one of them shows at a time.
 */
function Navigation({ header }: { readonly header: RefObject<HTMLElement | null> }) {
  return (
    <nav
      aria-label="Primary navigation"
      className="flex items-center gap-1 [&_a[aria-current=page]]:text-accent-fg"
    >
      <div className="flex items-center gap-1 max-md:hidden">
        {hasMenus && (
          <Suspense>
            <CardMenus header={header} />
          </Suspense>
        )}
        {siteMenuLinks.map(({ label, to }) => (
          <Button key={to} variant="ghost" size="lg" render={<Link to={to} />}>
            {label}
          </Button>
        ))}
      </div>
      <SheetButton />
    </nav>
  );
}

/**
 * A type-only import is erased, so it doesn't load the sheet.
 */
type NavigationSheet = typeof import("./navigation-sheet.tsx").NavigationSheet;

/** Narrow windows have all of it in a sheet, which loads when it is first asked for. */
function SheetButton() {
  const [Sheet, setSheet] = useState<NavigationSheet>();
  const [isOpen, setOpen] = useState(false);
  const open = async () => {
    const { NavigationSheet } = await import("./navigation-sheet.tsx");
    // State setters call any function they get, so the component is wrapped to be stored, not run.
    // If the import fails, neither state changes.
    setSheet(() => NavigationSheet);
    setOpen(true);
  };
  return (
    <>
      <Button
        variant="ghost"
        size="lg"
        iconOnly
        aria-label="Explore Zumo"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        className="-me-3 md:hidden noscript:hidden"
        // Without it, the foot of every page leads to the same places.
        onClick={() => void open().catch(showFooter)}
      >
        <MenuIcon />
      </Button>
      {Sheet && <Sheet open={isOpen} onOpenChange={setOpen} />}
    </>
  );
}

/**
 * Does nothing on a page without a footer.
 */
function showFooter(): void {
  document.querySelector("footer")?.scrollIntoView();
}
