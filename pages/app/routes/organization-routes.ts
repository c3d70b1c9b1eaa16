/*
 * Defines the pages of an organization's settings, all inside the layout of
 * SettingsOrganizationRoute, which itself sits in the settings frame. Paths are relative to that
 * parent, and pages load on demand. router.ts spreads the exports into the parent's children, so a
 * new page needs only to be exported here, and nothing but routes may be.
 */
import { createRoute, redirect } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { searchValidators as is } from "~/pages/base/search-validators.ts";
import { page } from "./page.ts";
import { SettingsOrganizationRoute } from "./settings-routes.ts";

/**
 * One parent for all routes here, the same that router.ts gives them.
 */
const organization = () => SettingsOrganizationRoute;

/**
 * Shown at “/settings/organization” itself, inside the layout; its id ends in a slash to set it
 * apart from the parent's.
 */
export const SettingsOrganizationIndexRoute = createRoute({
  getParentRoute: organization,
  path: "/",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/organization/organization-page.tsx")).OrganizationPage,
  ),
});

export const SettingsOrganizationApiKeysRoute = createRoute({
  getParentRoute: organization,
  path: "/api-keys",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/api-keys/api-keys-page.tsx")).ApiKeysPage,
  ),
});

/**
 * “/settings/billing” redirects here, so moving this path means changing that redirect too.
 */
export const SettingsOrganizationBillingRoute = createRoute({
  getParentRoute: organization,
  path: "/billing",
  validateSearch: is.object({ plan: is.string }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/billing/billing-page.tsx")).BillingPage,
  ),
});

export const SettingsOrganizationConnectionsRoute = createRoute({
  getParentRoute: organization,
  path: "/connections",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/connections/connections-page.tsx")).ConnectionsPage,
  ),
});

/**
 * “invitations” is the one tab that the address can name. For any other value the page gets
 * undefined and has to choose by itself.
 */
export const SettingsOrganizationPeopleRoute = createRoute({
  getParentRoute: organization,
  path: "/people",
  validateSearch: is.object({ tab: is.oneOf("invitations") }),
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/members/members-page.tsx")).MembersPage,
  ),
});

export const SettingsOrganizationProfileRoute = createRoute({
  getParentRoute: organization,
  path: "/profile",
  // Leaves the organization's settings for the person's account before any page loads.
  beforeLoad: () => {
    throw redirect({ to: "/settings/account" });
  },
});

export const SettingsOrganizationProviderKeysRoute = createRoute({
  getParentRoute: organization,
  path: "/provider-keys",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/provider-keys/provider-keys-page.tsx")).ProviderKeysPage,
  ),
});

/**
 * Only “30d” passes; another period reads as undefined. “/settings/usage” leads to this path.
 */
export const SettingsOrganizationUsageRoute = createRoute({
  getParentRoute: organization,
  path: "/usage",
  validateSearch: is.object({ period: is.oneOf("30d") }),
  component: page(
    async (): Promise<ComponentType> => (await import("~/pages/settings/usage/usage-page.tsx")).UsagePage,
  ),
});
