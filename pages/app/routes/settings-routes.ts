/*
 * Defines what lies inside the settings frame: the account, the skills of a workspace, the
 * organization's layout with its own children, and short addresses that only redirect. The index
 * behaves by surface, using the context that the root route returns from its beforeLoad. router.ts
 * attaches every export to SettingsRoute.
 */
import { createRoute, redirect } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { searchValidators as is } from "~/pages/base/search-validators.ts";
import { SettingsRoute } from "./app-routes.ts";
import { page } from "./page.ts";

/**
 * One to 255 characters without a slash, the first not a dot: “.hidden” is refused, “a.b” passes.
 */
const skillName = /^[^./][^/]{0,254}$/;
/**
 * One of three words, or 36 lower-case hex digits and hyphens in any arrangement; an upper-case
 * uuid is refused.
 */
const skillPlace = /^(?:own|shared|zumo|[0-9a-f-]{36})$/;

const settings = () => SettingsRoute;

export const SettingsIndexRoute = createRoute({
  getParentRoute: settings,
  path: "/",
  // The portal stays here and shows the index page. Elsewhere the redirect replaces the history
  // entry, so going back doesn't land on “/settings” and bounce forward again.
  beforeLoad: ({ context }) => {
    if (!context.portal) throw redirect({ to: "/settings/account", replace: true });
  },
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/scope/settings-index-page.tsx")).SettingsIndexPage,
  ),
});

export const SettingsAccountRoute = createRoute({
  getParentRoute: settings,
  path: "/account",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/account/account-page.tsx")).AccountPage,
  ),
});

export const SettingsBillingRoute = createRoute({
  getParentRoute: settings,
  path: "/billing",
  beforeLoad: () => {
    throw redirect({ to: "/settings/organization/billing" });
  },
});

export const SettingsUsageRoute = createRoute({
  getParentRoute: settings,
  path: "/usage",
  beforeLoad: () => {
    throw redirect({ to: "/settings/organization/usage" });
  },
});

/**
 * The layout around the routes of organization-routes.ts, whose index fills it at this very
 * address.
 */
export const SettingsOrganizationRoute = createRoute({
  getParentRoute: settings,
  path: "/organization",
  component: page(
    async (): Promise<ComponentType> =>
      (await import("~/pages/settings/scope/organization-scope.tsx")).OrganizationSettingsLayout,
  ),
});

/**
 * Only the search values are checked here; the workspace id may be any single segment, such as
 * “1”.
 */
export const SettingsWorkspacesWorkspaceIdSkillsRoute = createRoute({
  getParentRoute: settings,
  path: "/workspaces/$workspaceId/skills",
  validateSearch: is.object({ skill: is.pattern(skillName), place: is.pattern(skillPlace) }),
  component: page(
    async (): Promise<ComponentType> => (await import("~/pages/settings/skills/skills-page.tsx")).SkillsPage,
  ),
});
