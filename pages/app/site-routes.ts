/*
 * Declares the routes of the public pages beneath one layout, with the cloud and documentation
 * pages in further layouts of their own. The routes hold paths and guards, while heads, pages and
 * layouts come from one module that is imported on demand. A guard runs before its route's content
 * loads, so a part that is switched off ends as not found. Most pages give their address twice,
 * relative to the parent for matching and in full for looking up the content, and the two have to
 * agree.
 */
import { createRoute, lazyRouteComponent, notFound } from "@tanstack/react-router";
import { siteFlags } from "~/pages/site/flags.ts";
import { RootRoute } from "./root-route.ts";

/** A part of the site that this build doesn't have answers like an address that doesn't exist. */
const onlyWith = (flag: "products" | "madeForYou" | "research") => () => {
  // Thrown, not returned: the router takes a thrown not-found as the outcome, while a returned
  // value would not stop the route.
  if (!siteFlags[flag]) throw notFound();
};

/** Nothing of the site loads before one of its pages is opened. */
const pages = () => import("~/pages/site/site-pages.ts");

/**
 * The name is checked against the module's own keys when compiling, and the type query imports
 * nothing at run time. The router expects a module with a default export, so the loaded component
 * is wrapped as one.
 */
const part = (name: keyof Awaited<ReturnType<typeof pages>>["siteParts"]) =>
  lazyRouteComponent(async () => ({ default: await (await pages()).siteParts[name]() }));

/**
 * The path is a plain string that nothing compares with the route's own, so a slip compiles and
 * shows only when the page is opened. It is the full address, without a closing slash.
 */
const at = (path: string) => ({
  // Importing again is cheap: the module system keeps the first result, so head and component
  // share one module.
  head: async () => (await pages()).siteHeadOf(path),
  component: lazyRouteComponent(async () => ({ default: await (await pages()).loadSitePage(path) })),
});

/**
 * An id in place of a path adds no segment to the address: "/pricing" stays "/pricing", though it
 * renders inside this layout.
 */
export const MarketingRoute = createRoute({
  getParentRoute: () => RootRoute,
  id: "_marketing",
  component: part("layout"),
});

const site = () => MarketingRoute;

/**
 * The spread brings only a head and a component, so it leaves the guard above it in place.
 */
export const MarketingApiRoute = createRoute({
  getParentRoute: site,
  path: "/api",
  beforeLoad: onlyWith("products"),
  ...at("/api"),
});

export const MarketingBrandKitRoute = createRoute({
  getParentRoute: site,
  path: "/brand-kit",
  ...at("/brand-kit"),
});

export const MarketingChangelogRoute = createRoute({
  getParentRoute: site,
  path: "/changelog",
  ...at("/changelog"),
});

/**
 * The guard covers the pages beneath as well, since a parent's runs before its children load.
 * Without products, "/cloud/storage" is not found although its own route names no flag.
 */
export const MarketingCloudRoute = createRoute({
  getParentRoute: site,
  path: "/cloud",
  beforeLoad: onlyWith("products"),
  component: part("cloudLayout"),
});

const cloud = () => MarketingCloudRoute;

/**
 * The index fills the layout at "/cloud" itself, and its content is looked up by that address, not
 * by "/".
 */
export const MarketingCloudIndexRoute = createRoute({
  getParentRoute: cloud,
  path: "/",
  ...at("/cloud"),
});

export const MarketingCloudArtifactsRoute = createRoute({
  getParentRoute: cloud,
  path: "/artifacts",
  ...at("/cloud/artifacts"),
});

export const MarketingCloudComputersRoute = createRoute({
  getParentRoute: cloud,
  path: "/computers",
  ...at("/cloud/computers"),
});

export const MarketingCloudGatewayRoute = createRoute({
  getParentRoute: cloud,
  path: "/gateway",
  ...at("/cloud/gateway"),
});

export const MarketingCloudStorageRoute = createRoute({
  getParentRoute: cloud,
  path: "/storage",
  ...at("/cloud/storage"),
});

export const MarketingCloudWorkflowsRoute = createRoute({
  getParentRoute: cloud,
  path: "/workflows",
  ...at("/cloud/workflows"),
});

/**
 * Unlike the cloud's layout, this one has no guard, so the documentation doesn't depend on a flag.
 */
export const MarketingDocsRoute = createRoute({
  getParentRoute: site,
  path: "/docs",
  component: part("docsLayout"),
});

const docs = () => MarketingDocsRoute;

export const MarketingDocsIndexRoute = createRoute({
  getParentRoute: docs,
  path: "/",
  ...at("/docs"),
});

export const MarketingDocsInvitationsRoute = createRoute({
  getParentRoute: docs,
  path: "/invitations",
  ...at("/docs/invitations"),
});

export const MarketingDocsSignInRoute = createRoute({
  getParentRoute: docs,
  path: "/sign-in",
  ...at("/docs/sign-in"),
});

export const MarketingDocsWorkspacesRoute = createRoute({
  getParentRoute: docs,
  path: "/workspaces",
  ...at("/docs/workspaces"),
});

export const MarketingDownloadRoute = createRoute({
  getParentRoute: site,
  path: "/download",
  ...at("/download"),
});

export const MarketingEnterpriseRoute = createRoute({
  getParentRoute: site,
  path: "/enterprise",
  ...at("/enterprise"),
});

export const MarketingJoinUsRoute = createRoute({
  getParentRoute: site,
  path: "/join-us",
  ...at("/join-us"),
});

export const MarketingMcpRoute = createRoute({
  getParentRoute: site,
  path: "/mcp",
  beforeLoad: onlyWith("products"),
  ...at("/mcp"),
});

export const MarketingZumoRoute = createRoute({
  getParentRoute: site,
  path: "/zumo",
  beforeLoad: onlyWith("products"),
  ...at("/zumo"),
});

export const MarketingPricingRoute = createRoute({
  getParentRoute: site,
  path: "/pricing",
  ...at("/pricing"),
});

export const MarketingPrivacyRoute = createRoute({
  getParentRoute: site,
  path: "/privacy",
  ...at("/privacy"),
});

export const MarketingResearchRoute = createRoute({
  getParentRoute: site,
  path: "/research",
  beforeLoad: onlyWith("research"),
  ...at("/research"),
});

export const MarketingTeamRoute = createRoute({
  getParentRoute: site,
  path: "/team",
  ...at("/team"),
});

export const MarketingTermsRoute = createRoute({
  getParentRoute: site,
  path: "/terms",
  ...at("/terms"),
});

export const MarketingBlogIndexRoute = createRoute({
  getParentRoute: site,
  path: "/blog/",
  ...at("/blog"),
});

/**
 * The address decides the content here, so the post is looked up while loading, instead of through
 * a fixed path like the other pages.
 */
export const MarketingBlogSlugRoute = createRoute({
  getParentRoute: site,
  path: "/blog/$slug",
  loader: async ({ params }) => {
    const post = (await pages()).blogPostAt(params.slug);
    // For "/blog/never-written" the slug is "never-written". With no post of that name, the
    // address ends as not found and the component never has to deal with a missing one.
    if (!post) throw notFound();
    return post;
  },
  // Reuses the post that the loader found, so the title can't belong to another post than the
  // page.
  head: async ({ loaderData: post }) => (await pages()).blogHead(post),
  component: part("blogPost"),
});

/**
 * There is no parent route at "/for", so each of these pages carries the flag itself. One added
 * without it would show in builds that lack this part.
 */
export const MarketingForAgenciesRoute = createRoute({
  getParentRoute: site,
  path: "/for/agencies",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/agencies"),
});

export const MarketingForBrandsRoute = createRoute({
  getParentRoute: site,
  path: "/for/brands",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/brands"),
});

export const MarketingForCreatorsRoute = createRoute({
  getParentRoute: site,
  path: "/for/creators",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/creators"),
});

export const MarketingForDevelopersRoute = createRoute({
  getParentRoute: site,
  path: "/for/developers",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/developers"),
});

export const MarketingForMarketersRoute = createRoute({
  getParentRoute: site,
  path: "/for/marketers",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/marketers"),
});

export const MarketingForStudiosRoute = createRoute({
  getParentRoute: site,
  path: "/for/studios",
  beforeLoad: onlyWith("madeForYou"),
  ...at("/for/studios"),
});
