/*
 * Defines the public pages below the cloud address, an overview and one for each of five services.
 * sitePage turns a path and a loader into the route options spread into each route. router.ts
 * makes every export here a child of MarketingCloudRoute, so only routes may be exported.
 */
import { createRoute } from "@tanstack/react-router";
import { sitePage } from "~/pages/site/site-page.ts";
import { MarketingCloudRoute } from "./site-routes.ts";

/**
 * Has to be the route under which router.ts places these children.
 */
const cloud = () => MarketingCloudRoute;

export const MarketingCloudIndexRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage("/", async () => (await import("~/pages/site/cloud/cloud-index-page.tsx")).cloudIndexPage),
});

/**
 * This and the four service routes below load the same module and differ in which of its exports
 * they take.
 */
export const MarketingCloudArtifactsRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage(
    "/artifacts",
    async () => (await import("~/pages/site/cloud/cloud-service-page.tsx")).artifactsPage,
  ),
});

export const MarketingCloudComputersRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage(
    "/computers",
    async () => (await import("~/pages/site/cloud/cloud-service-page.tsx")).computersPage,
  ),
});

export const MarketingCloudGatewayRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage(
    "/gateway",
    async () => (await import("~/pages/site/cloud/cloud-service-page.tsx")).gatewayPage,
  ),
});

/**
 * Paths are relative to the parent, so this one answers at “/cloud/storage”.
 */
export const MarketingCloudStorageRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage(
    "/storage",
    async () => (await import("~/pages/site/cloud/cloud-service-page.tsx")).storagePage,
  ),
});

export const MarketingCloudWorkflowsRoute = createRoute({
  getParentRoute: cloud,
  ...sitePage(
    "/workflows",
    async () => (await import("~/pages/site/cloud/cloud-service-page.tsx")).workflowsPage,
  ),
});
