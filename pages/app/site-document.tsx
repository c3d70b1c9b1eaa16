import { QueryClientProvider } from "@tanstack/react-query";
import { HeadContent, Outlet } from "@tanstack/react-router";
import { useState } from "react";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import "~/pages/ui/styles.css";

/** The whole document of a public page. The build adds its tags: among them a script that sets the theme on the root. */
export function SiteDocument() {
  const [queries] = useState(() => new AppQueryClient());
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
      </body>
    </html>
  );
}
