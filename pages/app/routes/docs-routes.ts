/*
 * Defines the pages of the public documentation, each from a module of its own, through the same
 * sitePage helper as the cloud pages. router.ts hangs every export on MarketingDocsRoute.
 */
import { createRoute } from "@tanstack/react-router";
import { sitePage } from "~/pages/site/site-page.ts";
import { MarketingDocsRoute } from "./site-routes.ts";

const docs = () => MarketingDocsRoute;

/**
 * The index of its parent: “/docs” matches it under the id “/_marketing/docs/”.
 */
export const MarketingDocsIndexRoute = createRoute({
  getParentRoute: docs,
  ...sitePage(
    "/",
    async () => (await import("~/pages/site/docs/docs-introduction.tsx")).docsIntroductionPage,
  ),
});

export const MarketingDocsInvitationsRoute = createRoute({
  getParentRoute: docs,
  ...sitePage(
    "/invitations",
    async () => (await import("~/pages/site/docs/docs-invitations.tsx")).docsInvitationsPage,
  ),
});

/**
 * The path joins the parent's, which gives “/docs/sign-in”; that whole address is also its
 * canonical link.
 */
export const MarketingDocsSignInRoute = createRoute({
  getParentRoute: docs,
  ...sitePage("/sign-in", async () => (await import("~/pages/site/docs/docs-sign-in.tsx")).docsSignInPage),
});

export const MarketingDocsWorkspacesRoute = createRoute({
  getParentRoute: docs,
  ...sitePage(
    "/workspaces",
    async () => (await import("~/pages/site/docs/docs-workspaces.tsx")).docsWorkspacesPage,
  ),
});
