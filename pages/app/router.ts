import { createRouter, type RouterHistory } from "@tanstack/react-router";
import { RootDocument } from "./root-document.tsx";
import { RootNotFoundPage } from "./root-not-found-page.tsx";
import { RouteErrorPage } from "./route-error-page.tsx";
import * as app from "./routes/app-routes.ts";
import * as cloud from "./routes/cloud-routes.ts";
import * as docs from "./routes/docs-routes.ts";
import { MarketingRoute } from "./routes/marketing-route.ts";
import * as organization from "./routes/organization-routes.ts";
import { RootRoute } from "./routes/root-route.ts";
import * as settings from "./routes/settings-routes.ts";
import * as site from "./routes/site-routes.ts";

/** Each file of routes holds the children of one parent, and nothing else. */
const routeTree = RootRoute.update({
  component: RootDocument,
  notFoundComponent: RootNotFoundPage,
}).addChildren({
  ...app,
  SettingsRoute: app.SettingsRoute.addChildren({
    ...settings,
    SettingsOrganizationRoute: settings.SettingsOrganizationRoute.addChildren({ ...organization }),
  }),
  MarketingRoute: MarketingRoute.addChildren({
    ...site,
    MarketingCloudRoute: site.MarketingCloudRoute.addChildren({ ...cloud }),
    MarketingDocsRoute: site.MarketingDocsRoute.addChildren({ ...docs }),
  }),
});

/** The history is handed in by tests; the app uses the window's own. */
export function createAppRouter(history?: RouterHistory) {
  return createRouter({
    routeTree,
    ...(history && { history }),
    // Conversations remember by themselves where they were scrolled to, by row and not by pixel.
    scrollRestoration: ({ location: { pathname } }) => !/^\/(?:sessions\/.+)?$/.test(pathname),
    defaultPreload: "intent",
    defaultErrorComponent: RouteErrorPage,
    search: { strict: true },
  });
}

declare module "@tanstack/react-router" {
  interface Register {
    router: ReturnType<typeof createAppRouter>;
  }
}
