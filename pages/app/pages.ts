import { lazyRouteComponent, type RouteComponent } from "@tanstack/react-router";
import type { ComponentType } from "react";
import { LoginPage } from "~/pages/signin/login/login-page.tsx";
import { InAppNotFoundPage } from "./not-found-page.tsx";

/**
 * The page of each route, each in a module of its own that loads when the route first shows. Only the sign-in page
 * comes with the app, since whoever is signed out waits for it.
 * The type is written out, so that pages may read their route's search without a circle of types.
 */
const pages: Readonly<Record<string, () => Promise<ComponentType>>> = {
  // Written so that a build without developer pages drops their code.
  ...(__DEVELOPER_PAGES__ && {
    DevChatCardsPage: async () => (await import("~/pages/dev/chat-cards/page.tsx")).DevChatCardsPage,
    DevGalleryPage: async () => (await import("~/pages/dev/gallery/page.tsx")).DevGalleryPage,
    DevStatesPage: async () => (await import("~/pages/dev/states/page.tsx")).DevStatesPage,
    DevModelPage: async () => (await import("~/pages/dev/model/page.tsx")).DevModelPage,
  }),
  AccountPage: async () => (await import("~/pages/settings/account/account-page.tsx")).AccountPage,
  ApiKeysPage: async () => (await import("~/pages/settings/api-keys/api-keys-page.tsx")).ApiKeysPage,
  BillingDonePage: async () => (await import("~/pages/signin/return/billing-done-page.tsx")).BillingDonePage,
  BillingPage: async () => (await import("~/pages/settings/billing/billing-page.tsx")).BillingPage,
  ComputersPage: async () => (await import("~/pages/settings/computers/computers-page.tsx")).ComputersPage,
  ConnectionsFinishPage: async () =>
    (await import("~/pages/signin/return/connections-finish-page.tsx")).ConnectionsFinishPage,
  ConnectionsPage: async () =>
    (await import("~/pages/settings/connections/connections-page.tsx")).ConnectionsPage,
  HomeRoute: async () => (await import("~/pages/conversation/screens/home-route.tsx")).HomeRoute,
  InvitePage: async () => (await import("~/pages/signin/invitation/invite-page.tsx")).InvitePage,
  LoginPage: async () => LoginPage,
  MembersPage: async () => (await import("~/pages/settings/members/members-page.tsx")).MembersPage,
  OauthAuthorizePage: async () =>
    (await import("~/pages/signin/consent/oauth-authorize-page.tsx")).OauthAuthorizePage,
  OnboardingPage: async () => (await import("~/pages/signin/onboarding/onboarding-page.tsx")).OnboardingPage,
  OpenLinkPage: async () => (await import("~/pages/signin/open-link/open-link-page.tsx")).OpenLinkPage,
  OrganizationChooserPage: async () =>
    (await import("~/pages/settings/organizations/organization-chooser-page.tsx")).OrganizationChooserPage,
  SessionRoute: async () => (await import("~/pages/conversation/screens/session-route.tsx")).SessionRoute,
  SessionsPage: async () => (await import("~/pages/conversation/screens/sessions-page.tsx")).SessionsPage,
  OrganizationPage: async () =>
    (await import("~/pages/settings/organization/organization-page.tsx")).OrganizationPage,
  OrganizationSettingsLayout: async () =>
    (await import("~/pages/settings/scope/organization-scope.tsx")).OrganizationSettingsLayout,
  ProviderKeysPage: async () =>
    (await import("~/pages/settings/provider-keys/provider-keys-page.tsx")).ProviderKeysPage,
  SettingsIndexPage: async () =>
    (await import("~/pages/settings/scope/settings-index-page.tsx")).SettingsIndexPage,
  SettingsLayout: async () => (await import("~/pages/settings/scope/settings-layout.tsx")).SettingsLayout,
  SkillsPage: async () => (await import("~/pages/settings/skills/skills-page.tsx")).SkillsPage,
  UsagePage: async () => (await import("~/pages/settings/usage/usage-page.tsx")).UsagePage,
};

/** A route whose page does not exist answers like an address that does not. */
export function page(name: string): RouteComponent {
  const load = pages[name];
  return load ? lazyRouteComponent(async () => ({ default: await load() })) : InAppNotFoundPage;
}
