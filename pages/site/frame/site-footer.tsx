/*
 * Draws two footers from the shared link lists: a full one with columns of links, and a compact
 * one in a single row. Both include the maker's line and, where visits may be measured, a button
 * that opens the visitor's privacy choices. The full footer adds social links and a switch between
 * light and dark.
 */
import { Link } from "@tanstack/react-router";
import type { ReactNode } from "react";
import { useColorScheme, useTheme } from "~/pages/base/theme.ts";
import { isDesktopApp } from "~/pages/platform/surface.ts";
import { Button } from "~/pages/ui/button.tsx";
import { DarkIcon, LightIcon } from "~/pages/ui/icons.tsx";
import { siteSocialLinks } from "../addresses.ts";
import { siteFlags } from "../flags.ts";
import { copyrightNotice, maker } from "../maker.ts";
import { OutsideLink } from "../pieces/links.tsx";
import { compactFooterLinks, siteFooterGroups } from "./navigation.ts";

/**
 * Links are at least 32px high, and 44px on touch screens, at 16px per rem.
 */
const linkClass =
  "inline-flex min-h-8 items-center transition-colors over:text-accent-fg pointer-coarse:min-h-11";

/**
 * Groups without links are filtered out first, so no heading stands alone. On large screens the
 * grid makes one column per group: if Products and For You are empty, Company, Resources, Legal
 * and Connect form four columns. Connect is added separately because its links leave the site and
 * open a new tab instead of going through the router.
 */
export function SiteFooter() {
  return (
    <footer className="mt-auto bg-fill font-display">
      <div className="mx-auto max-w-7xl px-5 pt-14 pb-8 md:px-8">
        <nav
          aria-label="Footer navigation"
          className="grid grid-cols-2 gap-x-6 gap-y-10 md:grid-cols-3 lg:auto-cols-fr lg:grid-flow-col lg:grid-cols-none"
        >
          {siteFooterGroups
            .filter(({ links }) => links.length > 0)
            .map(({ title, links }) => (
              <FooterGroup key={title} title={title}>
                {links.map(({ label, to }) => (
                  <li key={to}>
                    <Link to={to} className={linkClass}>
                      {label}
                    </Link>
                  </li>
                ))}
                {title === "Legal" && <LegalLinksSlot />}
              </FooterGroup>
            ))}
          <FooterGroup title="Connect">
            {siteSocialLinks.map(({ label, href }) => (
              <li key={href}>
                <a href={href} target="_blank" rel="noopener noreferrer" className={linkClass}>
                  {label}
                </a>
              </li>
            ))}
          </FooterGroup>
        </nav>
        <div className="mt-14 flex items-center justify-between gap-6 text-sm text-fg-tertiary">
          <MakerLine />
          <ColorModeButton />
        </div>
      </div>
    </footer>
  );
}

/** All in one line, for pages that need no more. */
export function CompactSiteFooter() {
  return (
    <footer className="mx-auto flex w-full max-w-7xl flex-wrap items-center justify-between gap-x-6 gap-y-3 px-5 py-6 font-display text-sm text-fg-tertiary md:px-8">
      <MakerLine />
      <nav aria-label="Footer navigation">
        <ul className="flex flex-wrap gap-x-5">
          {compactFooterLinks.map(({ label, to }) => (
            <li key={to}>
              <Link to={to} className={linkClass}>
                {label}
              </Link>
            </li>
          ))}
          <LegalLinksSlot />
        </ul>
      </nav>
    </footer>
  );
}

/**
 * The dot and the line break take turns: narrow windows break the line, wider ones show the dot.
 */
function MakerLine() {
  return (
    <p>
      {copyrightNotice} <span className="mx-1 max-sm:hidden">·</span> <br className="sm:hidden" />
      <OtherAppLink />
    </p>
  );
}

/** The way for people who look for the maker's other app. */
function OtherAppLink() {
  return (
    <>
      Looking for our other app? <OutsideLink href={maker.href}>Go to {maker.site}</OutsideLink>
    </>
  );
}

/** Where visitors are asked whether their visit may be measured, they can change their mind. */
function LegalLinksSlot() {
  // Without a measurement id there is nothing to choose, and the desktop app shows no button
  // either. The result is a list item, so it must be placed inside a list, as both footers do.
  if (!siteFlags.googleAnalyticsId || isDesktopApp()) return null;
  // The preferences module is loaded on the click, which keeps its code out of the footer's first
  // load.
  const open = async () => (await import("../consent/visitor-preferences.tsx")).openVisitorPreferences();
  return (
    <li className="noscript:hidden">
      <button type="button" className={linkClass} onClick={() => void open()}>
        Privacy Settings
      </button>
    </li>
  );
}

/**
 * The children go straight into a list, so callers pass list items.
 */
function FooterGroup({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section>
      <h2 className="mb-2 text-sm font-normal text-fg-tertiary">{title}</h2>
      <ul className="text-sm">{children}</ul>
    </section>
  );
}

function ColorModeButton() {
  // Reads the scheme in effect, while the click sets the theme. In dark mode the label says
  // “Switch to light mode” and the click sets “light”, yet the icon is the dark one: it shows the
  // present state, not the next.
  const isDark = useColorScheme() === "dark";
  const [, setTheme] = useTheme();
  const label = isDark ? "Switch to light mode" : "Switch to dark mode";
  return (
    <Button
      variant="ghost"
      size="lg"
      iconOnly
      className="noscript:hidden"
      title={label}
      aria-label={label}
      onClick={() => setTheme(isDark ? "light" : "dark")}
    >
      {isDark ? <DarkIcon aria-hidden /> : <LightIcon aria-hidden />}
    </Button>
  );
}
