import { QueryClientProvider } from "@tanstack/react-query";
import { HeadContent, Outlet } from "@tanstack/react-router";
import { lazy, Suspense, useSyncExternalStore, useState } from "react";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { siteFlags } from "~/pages/site/flags.ts";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import "~/pages/ui/styles.css";

/** Asks visitors before anything is measured. It comes only with a site that measures, and once the page is live. */
const VisitorPreferences = lazy(async () => ({
  default: (await import("~/pages/site/consent/visitor-preferences.tsx")).VisitorPreferences,
}));

/** The whole document of a public page. The build adds its tags: among them a script that sets the theme on the root. */
export function SiteDocument() {
  const [queries] = useState(() => new AppQueryClient());
  const isLive = useSyncExternalStore(
    () => () => {},
    () => true,
    () => false,
  );
  return (
    <html lang="en" suppressHydrationWarning>
      <head>
        <meta charSet="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <HeadContent />
      </head>
      <body>
        <QueryClientProvider client={queries}>
          <TooltipProvider>
            <Outlet />
          </TooltipProvider>
        </QueryClientProvider>
        {isLive && siteFlags.googleAnalyticsId && (
          <Suspense>
            <VisitorPreferences />
          </Suspense>
        )}
      </body>
    </html>
  );
}
