import { HeadContent, Outlet } from "@tanstack/react-router";
import { lazy, Suspense, useSyncExternalStore } from "react";
import { siteFlags } from "~/pages/site/flags.ts";
import { FontFace } from "~/pages/site/frame/brand-font.tsx";
import "~/pages/ui/styles.css";

/** Asks visitors before anything is measured. It comes only with a site that measures, and once the page is live. */
const VisitorPreferences = lazy(async () => ({
  default: await import("~/pages/site/consent/visitor-preferences.tsx").then(
    (consent) => consent.VisitorPreferences,
    // Nobody who can't be asked is measured.
    () => () => null,
  ),
}));

/**
 * The whole document of a public page, as visitors without scripts see it. The build adds its tags: among them a script
 * that sets the theme on the root, and takes the mark away.
 */
export function SiteDocument() {
  const isLive = useSyncExternalStore(
    () => () => {},
    () => true,
    () => false,
  );
  return (
    <html lang="en" data-scriptless="" suppressHydrationWarning>
      <head>
        <meta charSet="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <HeadContent />
        <FontFace family="Inter" file="inter.woff2" />
      </head>
      <body>
        <Outlet />
        {isLive && siteFlags.googleAnalyticsId && (
          <Suspense>
            <VisitorPreferences />
          </Suspense>
        )}
      </body>
    </html>
  );
}
