/*
 * Defines the routes that hang directly from the root: the app's screens, the steps around signing
 * in, the settings frame and the developer pages. Each pairs a path with the search values it
 * accepts and a page that mostly loads on demand; some refuse or redirect before any page loads.
 * router.ts spreads this module's exports into the root's children, so whatever is exported here
 * has to be a route, and helpers stay private. It also picks out SettingsRoute by name to give it
 * children of its own.
 */
import { createRoute, notFound, redirect } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { searchValidators as is } from "~/pages/base/search-validators.ts";
import { LoginPage } from "~/pages/signin/login/login-page.tsx";
import { homeSearchSchema } from "~/pages/threads/tabs/home-search.ts";
import { page } from "./page.ts";
import { RootRoute } from "./root-route.ts";

/**
 * Accepts versions 1 to 8 with a variant digit of 8, 9, a or b, in either case, and besides these
 * the all-zero and all-f forms. An id whose third group starts with 9 fails, and the search value
 * then reads as undefined.
 */
const uuid =
  /^(?:[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|00000000-0000-0000-0000-000000000000|ffffffff-ffff-ffff-ffff-ffffffffffff)$/i;

/**
 * The router asks for a parent through a function, so one serves all routes here. It has to name
 * the same parent under which router.ts places them.
 */
const root = () => RootRoute;

/**
 * The home address takes values from two places: those listed here and those of homeSearchSchema,
 * such as files, side and browse. A key named in both would follow whichever stands later, so
 * check the schema before adding one. In the portal the root redirects before this page opens.
 */
export const IndexRoute = createRoute({
  getParentRoute: root,
  path: "/",
  validateSearch: is.object({
    task: is.pattern(uuid),
    output: is.string,
    turn: is.string,
    ui: is.string,
    result: is.string,
    steps: is.string,
    ...homeSearchSchema,
    space: is.string,
    spaceTab: is.string,
    spaceFolder: is.string,
    approval: is.string,
    question: is.string,
  }),
  // Imported apart from the page, so the title and links don't depend on the conversation screen's
  // code.
  head: async () => (await import("~/pages/site/home/home-head.ts")).homeSiteHead(),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/conversation/screens/home-route.tsx")).HomeRoute,
  ),
});

export const ComputersRoute = createRoute({
  getParentRoute: root,
  path: "/computers",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/computers/computers-page.tsx")).ComputersPage,
  ),
});

export const DesktopRoute = createRoute({
  getParentRoute: root,
  path: "/desktop",
  // Throwing here ends the match before anything is loaded, which is why the route has no
  // component.
  beforeLoad: () => {
    throw redirect({ to: "/" });
  },
});

export const InviteRoute = createRoute({
  getParentRoute: root,
  path: "/invite",
  validateSearch: is.object({ code: is.string }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/invitation/invite-page.tsx")).InvitePage,
  ),
});

/**
 * An error code outside this list reads as undefined: “?error=expired” opens the plain login page.
 * A new code has to be added here before the page can see it.
 */
export const LoginRoute = createRoute({
  getParentRoute: root,
  path: "/login",
  validateSearch: is.object({
    error: is.oneOf("canceled", "google", "apple", "plus", "linked", "untrusted", "suspended"),
    email: is.string,
  }),
  // Part of the app's first script, not loaded on demand: it is the first thing that signed-out people wait for.
  component: LoginPage,
});

/**
 * A step that isn't one of these four reaches the page as undefined, so the page must cope with
 * having none.
 */
export const OnboardingRoute = createRoute({
  getParentRoute: root,
  path: "/onboarding",
  validateSearch: is.object({ step: is.oneOf("unbox", "name", "customize", "interview") }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/onboarding/onboarding-page.tsx")).OnboardingPage,
  ),
});

export const OpenRoute = createRoute({
  getParentRoute: root,
  path: "/open",
  validateSearch: is.object({ link: is.string }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/open-link/open-link-page.tsx")).OpenLinkPage,
  ),
});

export const WorkspacesRoute = createRoute({
  getParentRoute: root,
  path: "/workspaces",
  validateSearch: is.object({ choose: is.boolean }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/organizations/organization-chooser-page.tsx")).OrganizationChooserPage,
  ),
});

/**
 * This portal flag is read from the address and is separate from the portal value in the router's
 * context, which tells of the surface the app runs on.
 */
export const BillingDoneRoute = createRoute({
  getParentRoute: root,
  path: "/billing/done",
  validateSearch: is.object({ portal: is.boolean, credit: is.boolean }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/return/billing-done-page.tsx")).BillingDonePage,
  ),
});

export const ConnectionsFinishRoute = createRoute({
  getParentRoute: root,
  path: "/connections/finish",
  validateSearch: is.object({ attempt: is.string, ticket: is.string }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/return/connections-finish-page.tsx")).ConnectionsFinishPage,
  ),
});

export const OauthAuthorizeRoute = createRoute({
  getParentRoute: root,
  path: "/oauth/authorize",
  validateSearch: is.object({ query: is.string }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/signin/consent/oauth-authorize-page.tsx")).OauthAuthorizePage,
  ),
});

/**
 * The trailing slash is part of the route's id, “/sessions/”. List and single session are siblings
 * under the root, not parent and child, so opening a session replaces the list.
 */
export const SessionsIndexRoute = createRoute({
  getParentRoute: root,
  path: "/sessions/",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/conversation/screens/sessions-page.tsx")).SessionsPage,
  ),
});

/**
 * The id is taken as it stands in the address, without a check of its form: “/sessions/1” matches
 * too, and it is left to the page to deal with an id that leads to nothing.
 */
export const SessionsSessionIdRoute = createRoute({
  getParentRoute: root,
  path: "/sessions/$sessionId",
  validateSearch: is.object({
    results: is.oneOf("open", "closed"),
    output: is.string,
    turn: is.string,
    result: is.string,
    expanded: is.boolean,
    ui: is.string,
    show: is.oneOf("results"),
    approval: is.string,
    question: is.string,
    log: is.boolean,
  }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/conversation/screens/session-route.tsx")).SessionRoute,
  ),
});

/**
 * A frame around the pages of settings-routes.ts, which imports this route as their parent. Those
 * children are attached in router.ts, because importing them here would make the two modules
 * depend on each other.
 */
export const SettingsRoute = createRoute({
  getParentRoute: root,
  path: "/settings",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/scope/settings-layout.tsx")).SettingsLayout,
  ),
});

/** Developer pages exist only in builds that turn them on. */
const refuseOutsideDevelopment = () => {
  // Runs before the page is loaded, so a refused address ends as not found without fetching
  // anything.
  if (!__DEVELOPER_PAGES__) throw notFound();
};

/**
 * The flag is asked twice. In beforeLoad it refuses the address; in front of the loader it turns
 * the whole argument into false, for which page() gives the not-found page. Where the build puts a
 * constant false here, a bundler can also leave the import out.
 */
export const DevChatCardsRoute = createRoute({
  getParentRoute: root,
  path: "/dev/chat-cards",
  validateSearch: is.object({ scheme: is.oneOf("light", "dark") }),
  beforeLoad: refuseOutsideDevelopment,
  component: page(
    __DEVELOPER_PAGES__ &&
      (async (): Promise<ComponentType> =>
        (await import("~/pages/dev/chat-cards/page.tsx")).DevChatCardsPage),
  ),
});

export const DevGalleryRoute = createRoute({
  getParentRoute: root,
  path: "/dev/gallery",
  beforeLoad: refuseOutsideDevelopment,
  component: page(
    __DEVELOPER_PAGES__ &&
      (async (): Promise<ComponentType> => (await import("~/pages/dev/gallery/page.tsx")).DevGalleryPage),
  ),
});

/**
 * Unlike poster, src comes with a default, so an address without it still validates to a string.
 */
export const DevModelRoute = createRoute({
  getParentRoute: root,
  path: "/dev/model",
  validateSearch: is.object({ src: is.withDefault(is.string, ""), poster: is.string }),
  beforeLoad: refuseOutsideDevelopment,
  component: page(
    __DEVELOPER_PAGES__ &&
      (async (): Promise<ComponentType> => (await import("~/pages/dev/model/page.tsx")).DevModelPage),
  ),
});

/**
 * “tasks” is the single value that narrows the page; anything else counts as no choice.
 */
export const DevStatesRoute = createRoute({
  getParentRoute: root,
  path: "/dev/states",
  validateSearch: is.object({ only: is.oneOf("tasks") }),
  beforeLoad: refuseOutsideDevelopment,
  component: page(
    __DEVELOPER_PAGES__ &&
      (async (): Promise<ComponentType> => (await import("~/pages/dev/states/page.tsx")).DevStatesPage),
  ),
});
