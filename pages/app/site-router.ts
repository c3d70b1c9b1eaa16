import { createRoute, createRouter, type RouterHistory } from "@tanstack/react-router";
import { SiteErrorPage } from "~/pages/site/frame/site-error-page.tsx";
import { notFoundTitle, SiteNotFoundPage } from "~/pages/site/frame/site-not-found-page.tsx";
import { sitePage } from "~/pages/site/site-page.ts";
import * as cloud from "./routes/cloud-routes.ts";
import * as docs from "./routes/docs-routes.ts";
import { MarketingRoute } from "./routes/marketing-route.ts";
import { iconLinks, RootRoute } from "./routes/root-route.ts";
import * as site from "./routes/site-routes.ts";
import { SiteDocument } from "./site-document.tsx";

const HomeRoute = createRoute({
  getParentRoute: () => MarketingRoute,
  ...sitePage("/", async () => (await import("~/pages/site/home/home-page.tsx")).homePage),
});

/** Addresses that only the app answers. */
const inApp = <const Path extends string>(path: Path) =>
  createRoute({
    getParentRoute: () => MarketingRoute,
    ...sitePage(path, async () => (await import("~/pages/site/company/open-app-page.tsx")).openAppPage),
  });

const routeTree = RootRoute.update({
  // No other font than the site's own is worth loading ahead.
  head: ({ matches }) => ({
    meta: [{ title: matches.length > 1 ? "Zumo" : notFoundTitle }],
    links: iconLinks,
  }),
  component: SiteDocument,
  notFoundComponent: SiteNotFoundPage,
}).addChildren({
  MarketingRoute: MarketingRoute.addChildren({
    HomeRoute,
    LoginRoute: inApp("/login"),
    InviteRoute: inApp("/invite"),
    SettingsRoute: inApp("/settings"),
    ...site,
    MarketingCloudRoute: site.MarketingCloudRoute.addChildren({ ...cloud }),
    MarketingDocsRoute: site.MarketingDocsRoute.addChildren({ ...docs }),
  }),
});

/** The website: its home page and the public pages, nothing of the app. A page is written with a history of its own. */
export function createSiteRouter(history?: RouterHistory) {
  return createRouter({
    routeTree,
    ...(history && { history }),
    scrollRestoration: !history,
    defaultPreload: "intent",
    defaultErrorComponent: SiteErrorPage,
  });
}
