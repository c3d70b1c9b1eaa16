import { createRouter, type RouterHistory } from "@tanstack/react-router";
import * as app from "./app-routes.ts";
import { RootRoute } from "./root-route.ts";
import { RouteErrorPage } from "./route-error-page.tsx";
import * as site from "./site-routes.ts";

const routeTree = RootRoute.addChildren({
  IndexRoute: app.IndexRoute,
  ComputersRoute: app.ComputersRoute,
  DesktopRoute: app.DesktopRoute,
  InviteRoute: app.InviteRoute,
  LoginRoute: app.LoginRoute,
  OnboardingRoute: app.OnboardingRoute,
  OpenRoute: app.OpenRoute,
  WorkspacesRoute: app.WorkspacesRoute,
  BillingDoneRoute: app.BillingDoneRoute,
  ConnectionsFinishRoute: app.ConnectionsFinishRoute,
  OauthAuthorizeRoute: app.OauthAuthorizeRoute,
  SessionsIndexRoute: app.SessionsIndexRoute,
  SessionsSessionIdRoute: app.SessionsSessionIdRoute,
  SettingsRoute: app.SettingsRoute.addChildren({
    SettingsIndexRoute: app.SettingsIndexRoute,
    SettingsAccountRoute: app.SettingsAccountRoute,
    SettingsBillingRoute: app.SettingsBillingRoute,
    SettingsUsageRoute: app.SettingsUsageRoute,
    SettingsOrganizationRoute: app.SettingsOrganizationRoute.addChildren({
      SettingsOrganizationIndexRoute: app.SettingsOrganizationIndexRoute,
      SettingsOrganizationApiKeysRoute: app.SettingsOrganizationApiKeysRoute,
      SettingsOrganizationBillingRoute: app.SettingsOrganizationBillingRoute,
      SettingsOrganizationConnectionsRoute: app.SettingsOrganizationConnectionsRoute,
      SettingsOrganizationPeopleRoute: app.SettingsOrganizationPeopleRoute,
      SettingsOrganizationProfileRoute: app.SettingsOrganizationProfileRoute,
      SettingsOrganizationProviderKeysRoute: app.SettingsOrganizationProviderKeysRoute,
      SettingsOrganizationUsageRoute: app.SettingsOrganizationUsageRoute,
    }),
    SettingsWorkspacesWorkspaceIdSkillsRoute: app.SettingsWorkspacesWorkspaceIdSkillsRoute,
  }),
  DevChatCardsRoute: app.DevChatCardsRoute,
  DevGalleryRoute: app.DevGalleryRoute,
  DevModelRoute: app.DevModelRoute,
  DevStatesRoute: app.DevStatesRoute,
  MarketingRoute: site.MarketingRoute.addChildren({
    MarketingApiRoute: site.MarketingApiRoute,
    MarketingBrandKitRoute: site.MarketingBrandKitRoute,
    MarketingChangelogRoute: site.MarketingChangelogRoute,
    MarketingCloudRoute: site.MarketingCloudRoute.addChildren({
      MarketingCloudIndexRoute: site.MarketingCloudIndexRoute,
      MarketingCloudArtifactsRoute: site.MarketingCloudArtifactsRoute,
      MarketingCloudComputersRoute: site.MarketingCloudComputersRoute,
      MarketingCloudGatewayRoute: site.MarketingCloudGatewayRoute,
      MarketingCloudStorageRoute: site.MarketingCloudStorageRoute,
      MarketingCloudWorkflowsRoute: site.MarketingCloudWorkflowsRoute,
    }),
    MarketingDocsRoute: site.MarketingDocsRoute.addChildren({
      MarketingDocsIndexRoute: site.MarketingDocsIndexRoute,
      MarketingDocsInvitationsRoute: site.MarketingDocsInvitationsRoute,
      MarketingDocsSignInRoute: site.MarketingDocsSignInRoute,
      MarketingDocsWorkspacesRoute: site.MarketingDocsWorkspacesRoute,
    }),
    MarketingDownloadRoute: site.MarketingDownloadRoute,
    MarketingEnterpriseRoute: site.MarketingEnterpriseRoute,
    MarketingJoinUsRoute: site.MarketingJoinUsRoute,
    MarketingMcpRoute: site.MarketingMcpRoute,
    MarketingZumoRoute: site.MarketingZumoRoute,
    MarketingPricingRoute: site.MarketingPricingRoute,
    MarketingPrivacyRoute: site.MarketingPrivacyRoute,
    MarketingResearchRoute: site.MarketingResearchRoute,
    MarketingTeamRoute: site.MarketingTeamRoute,
    MarketingTermsRoute: site.MarketingTermsRoute,
    MarketingBlogIndexRoute: site.MarketingBlogIndexRoute,
    MarketingBlogSlugRoute: site.MarketingBlogSlugRoute,
    MarketingForAgenciesRoute: site.MarketingForAgenciesRoute,
    MarketingForBrandsRoute: site.MarketingForBrandsRoute,
    MarketingForCreatorsRoute: site.MarketingForCreatorsRoute,
    MarketingForDevelopersRoute: site.MarketingForDevelopersRoute,
    MarketingForMarketersRoute: site.MarketingForMarketersRoute,
    MarketingForStudiosRoute: site.MarketingForStudiosRoute,
  }),
});

/** The history is handed in by tests; the app uses the window's own. */
export function createAppRouter(history?: RouterHistory) {
  return createRouter({
    routeTree,
    ...(history && { history }),
    scrollRestoration: true,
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
