/*
 * Declares the site's routes as children of one parent route, each of which imports its page's
 * module on demand instead of along with this one. Most spread the result of sitePage into the
 * options of createRoute, while the cloud, docs and blog post routes name their path themselves
 * and wrap their component in sitePart. Parts that hang on a build flag have a guard in
 * beforeLoad, which the router runs before a route's loader, so a closed part ends before its data
 * is asked for. The blog post route also looks up its post in a loader, and builds its head from
 * what that returned.
 */
import { createRoute, notFound } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { siteFlags } from "~/pages/site/flags.ts";
import { sitePage, sitePart } from "~/pages/site/site-page.ts";
import { MarketingRoute } from "./marketing-route.ts";

/**
 * A callback, because getParentRoute takes one. MarketingRoute is read when the router asks for
 * the parent, not while the routes below are being declared.
 */
const site = () => MarketingRoute;

/** A part of the site that this build doesn't have answers like an address that doesn't exist. */
const onlyWith = (flag: "products" | "madeForYou" | "research") => () => {
  // The flag is read when the guard runs, not when the route is declared. With siteFlags.research
  // false, a visit to /research throws here, and the router turns to its not-found handling
  // instead of the page.
  if (!siteFlags[flag]) throw notFound();
};

/**
 * The guard stands before the spread, so a beforeLoad in what sitePage returns would replace it.
 * The same order holds for the other guarded routes that use sitePage.
 */
export const MarketingApiRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("products"),
  ...sitePage("/api", async () => (await import("~/pages/site/api/api-product-page.tsx")).apiProductPage),
});

export const MarketingBrandKitRoute = createRoute({
  getParentRoute: site,
  ...sitePage(
    "/brand-kit",
    async () => (await import("~/pages/site/content/brand-kit-page.tsx")).brandKitPage,
  ),
});

export const MarketingChangelogRoute = createRoute({
  getParentRoute: site,
  ...sitePage(
    "/changelog",
    async () => (await import("~/pages/site/content/changelog-page.tsx")).changelogPage,
  ),
});

/**
 * The router runs a parent's beforeLoad before those of its children, so a route nested under this
 * one is held back by the same flag without a guard of its own.
 */
export const MarketingCloudRoute = createRoute({
  getParentRoute: site,
  path: "/cloud",
  beforeLoad: onlyWith("products"),
  component: sitePart(
    async (): Promise<ComponentType> => (await import("~/pages/site/cloud/cloud-layout.tsx")).CloudLayout,
  ),
});

/**
 * No guard here: none of the three flags closes this path.
 */
export const MarketingDocsRoute = createRoute({
  getParentRoute: site,
  path: "/docs",
  component: sitePart(
    async (): Promise<ComponentType> => (await import("~/pages/site/docs/docs-layout.tsx")).DocsLayout,
  ),
});

export const MarketingDownloadRoute = createRoute({
  getParentRoute: site,
  ...sitePage("/download", async () => (await import("~/pages/site/company/download-page.tsx")).downloadPage),
});

export const MarketingEnterpriseRoute = createRoute({
  getParentRoute: site,
  ...sitePage(
    "/enterprise",
    async () => (await import("~/pages/site/enterprise/enterprise-page.tsx")).enterprisePage,
  ),
});

export const MarketingJoinUsRoute = createRoute({
  getParentRoute: site,
  ...sitePage("/join-us", async () => (await import("~/pages/site/company/join-us-page.tsx")).joinUsPage),
});

export const MarketingMcpRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("products"),
  ...sitePage("/mcp", async () => (await import("~/pages/site/product/mcp-page.tsx")).mcpPage),
});

export const MarketingZumoRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("products"),
  ...sitePage("/zumo", async () => (await import("~/pages/site/product/product-page.tsx")).productPage),
});

export const MarketingPricingRoute = createRoute({
  getParentRoute: site,
  ...sitePage("/pricing", async () => (await import("~/pages/site/pricing/pricing-page.tsx")).pricingPage),
});

export const MarketingPrivacyRoute = createRoute({
  getParentRoute: site,
  ...sitePage(
    "/privacy",
    async () => (await import("~/pages/site/legal/privacy-policy.tsx")).privacyPolicyPage,
  ),
});

/**
 * The one route with the "research" flag; turning off "products" or "madeForYou" leaves it open.
 */
export const MarketingResearchRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("research"),
  ...sitePage(
    "/research",
    async () => (await import("~/pages/site/research/research-page.tsx")).researchPage,
  ),
});

export const MarketingTeamRoute = createRoute({
  getParentRoute: site,
  ...sitePage("/team", async () => (await import("~/pages/site/company/team-page.tsx")).teamPage),
});

export const MarketingTermsRoute = createRoute({
  getParentRoute: site,
  ...sitePage(
    "/terms",
    async () => (await import("~/pages/site/legal/terms-of-service.tsx")).termsOfServicePage,
  ),
});

/**
 * A sibling of the post route below, not its parent: both hang directly from the site's route, so
 * the list isn't rendered around a post.
 */
export const MarketingBlogIndexRoute = createRoute({
  getParentRoute: site,
  ...sitePage("/blog/", async () => (await import("~/pages/site/content/blog-index-page.tsx")).blogIndexPage),
});

/**
 * Spelled out rather than made by sitePage, since it needs a loader and a head that depends on the
 * slug in the address.
 */
export const MarketingBlogSlugRoute = createRoute({
  getParentRoute: site,
  path: "/blog/$slug",
  loader: async ({ params }) => {
    // The comparison is exact, so case counts. If two posts had the same slug, find would return
    // the first and the second couldn't be reached.
    const post = (await import("~/pages/site/content/blog-posts.ts")).blogPosts.find(
      ({ slug }) => slug === params.slug,
    );
    // find gives undefined for an unknown slug. Throwing here makes that a not-found answer, and
    // leaves the loader with a return type that is a post without undefined.
    if (!post) throw notFound();
    return post;
  },
  // The loader's data can be undefined here, as when the loader threw, so an empty head stands in
  // for the post's.
  head: async ({ loaderData: post }) =>
    post ? (await import("~/pages/site/content/blog-post-page.tsx")).blogHead(post) : {},
  component: sitePart(
    async (): Promise<ComponentType> =>
      (await import("~/pages/site/content/blog-post-page.tsx")).BlogPostPage,
  ),
});

/**
 * Shares its module with the brands, creators and studios routes, which pick other exports from
 * it. A change to that module reaches all four.
 */
export const MarketingForAgenciesRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/agencies",
    async () => (await import("~/pages/site/audiences/audience-landing-page.tsx")).agenciesPage,
  ),
});

export const MarketingForBrandsRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/brands",
    async () => (await import("~/pages/site/audiences/audience-landing-page.tsx")).brandsPage,
  ),
});

export const MarketingForCreatorsRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/creators",
    async () => (await import("~/pages/site/audiences/audience-landing-page.tsx")).creatorsPage,
  ),
});

/**
 * Takes its page from the module that also serves /api, but under another flag. With "products"
 * off and "madeForYou" on, this address still answers while /api is not found.
 */
export const MarketingForDevelopersRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/developers",
    async () => (await import("~/pages/site/api/api-product-page.tsx")).developersPage,
  ),
});

export const MarketingForMarketersRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/marketers",
    async () => (await import("~/pages/site/audiences/marketers-page.tsx")).marketersPage,
  ),
});

export const MarketingForStudiosRoute = createRoute({
  getParentRoute: site,
  beforeLoad: onlyWith("madeForYou"),
  ...sitePage(
    "/for/studios",
    async () => (await import("~/pages/site/audiences/audience-landing-page.tsx")).studiosPage,
  ),
});
