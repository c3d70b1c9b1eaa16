import { createRoute, notFound, redirect } from "@tanstack/react-router";
import { searchValidators as is, type Validator } from "~/pages/base/search-validators.ts";
import { homeSearchSchema } from "~/pages/conversation/live/tabs/home-search.ts";
import { siteOrigin, siteSocialLinks } from "~/pages/site/addresses.ts";
import { siteHead } from "~/pages/site/head.ts";
import { homeHeadline } from "~/pages/site/home-headline.ts";
import { page } from "./pages.ts";
import { RootRoute } from "./root-route.ts";

const uuid =
  /^(?:[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|00000000-0000-0000-0000-000000000000|ffffffff-ffff-ffff-ffff-ffffffffffff)$/i;
const skillName = /^[^./][^/]{0,254}$/;
const skillPlace = /^(?:own|shared|zumo|[0-9a-f-]{36})$/;

const root = () => RootRoute;
const oneOf = <const Values extends readonly string[]>(...values: Values): Validator<Values[number]> =>
  is.oneOf(values);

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
  head: () =>
    siteHead("/", `Zumo | ${homeHeadline.headline}`, homeHeadline.subtitle, {
      "@graph": [
        {
          "@type": "Organization",
          name: "Zumo",
          url: siteOrigin,
          description: homeHeadline.subtitle,
          sameAs: siteSocialLinks.map(({ href }) => href),
        },
        {
          "@type": "SoftwareApplication",
          name: "Zumo",
          url: siteOrigin,
          description: homeHeadline.subtitle,
          applicationCategory: "MultimediaApplication",
          operatingSystem: "macOS, iOS",
          offers: { "@type": "Offer", price: "0", priceCurrency: "USD" },
        },
      ],
    }),
  component: page("HomeRoute"),
});

export const ComputersRoute = createRoute({
  getParentRoute: root,
  path: "/computers",
  component: page("ComputersPage"),
});

export const DesktopRoute = createRoute({
  getParentRoute: root,
  path: "/desktop",
  beforeLoad: () => {
    throw redirect({ to: "/" });
  },
});

export const InviteRoute = createRoute({
  getParentRoute: root,
  path: "/invite",
  validateSearch: is.object({ code: is.string }),
  component: page("InvitePage"),
});

export const LoginRoute = createRoute({
  getParentRoute: root,
  path: "/login",
  validateSearch: is.object({
    error: oneOf("canceled", "google", "apple", "plus", "linked", "untrusted", "suspended"),
    email: is.string,
  }),
  component: page("LoginPage"),
});

export const OnboardingRoute = createRoute({
  getParentRoute: root,
  path: "/onboarding",
  validateSearch: is.object({ step: oneOf("unbox", "name", "customize", "interview") }),
  component: page("OnboardingPage"),
});

export const OpenRoute = createRoute({
  getParentRoute: root,
  path: "/open",
  validateSearch: is.object({ link: is.string }),
  component: page("OpenLinkPage"),
});

export const WorkspacesRoute = createRoute({
  getParentRoute: root,
  path: "/workspaces",
  validateSearch: is.object({ choose: is.boolean }),
  component: page("OrganizationChooserPage"),
});

export const BillingDoneRoute = createRoute({
  getParentRoute: root,
  path: "/billing/done",
  validateSearch: is.object({ portal: is.boolean, credit: is.boolean }),
  component: page("BillingDonePage"),
});

export const ConnectionsFinishRoute = createRoute({
  getParentRoute: root,
  path: "/connections/finish",
  validateSearch: is.object({ attempt: is.string, ticket: is.string }),
  component: page("ConnectionsFinishPage"),
});

export const OauthAuthorizeRoute = createRoute({
  getParentRoute: root,
  path: "/oauth/authorize",
  validateSearch: is.object({ query: is.string }),
  component: page("OauthAuthorizePage"),
});

export const SessionsIndexRoute = createRoute({
  getParentRoute: root,
  path: "/sessions/",
  component: page("SessionsPage"),
});

export const SessionsSessionIdRoute = createRoute({
  getParentRoute: root,
  path: "/sessions/$sessionId",
  validateSearch: is.object({
    results: oneOf("open", "closed"),
    output: is.string,
    turn: is.string,
    result: is.string,
    expanded: is.boolean,
    ui: is.string,
    show: oneOf("results"),
    approval: is.string,
    question: is.string,
    log: is.boolean,
  }),
  component: page("SessionRoute"),
});

export const SettingsRoute = createRoute({
  getParentRoute: root,
  path: "/settings",
  component: page("SettingsLayout"),
});

const settings = () => SettingsRoute;

export const SettingsIndexRoute = createRoute({
  getParentRoute: settings,
  path: "/",
  beforeLoad: ({ context }) => {
    if (!context.portal) throw redirect({ to: "/settings/account", replace: true });
  },
  component: page("SettingsIndexPage"),
});

export const SettingsAccountRoute = createRoute({
  getParentRoute: settings,
  path: "/account",
  component: page("AccountPage"),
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

export const SettingsOrganizationRoute = createRoute({
  getParentRoute: settings,
  path: "/organization",
  component: page("OrganizationSettingsLayout"),
});

const organization = () => SettingsOrganizationRoute;

export const SettingsOrganizationIndexRoute = createRoute({
  getParentRoute: organization,
  path: "/",
  component: page("OrganizationPage"),
});

export const SettingsOrganizationApiKeysRoute = createRoute({
  getParentRoute: organization,
  path: "/api-keys",
  component: page("ApiKeysPage"),
});

export const SettingsOrganizationBillingRoute = createRoute({
  getParentRoute: organization,
  path: "/billing",
  validateSearch: is.object({ plan: is.string }),
  component: page("BillingPage"),
});

export const SettingsOrganizationConnectionsRoute = createRoute({
  getParentRoute: organization,
  path: "/connections",
  component: page("ConnectionsPage"),
});

export const SettingsOrganizationPeopleRoute = createRoute({
  getParentRoute: organization,
  path: "/people",
  validateSearch: is.object({ tab: oneOf("invitations") }),
  component: page("MembersPage"),
});

export const SettingsOrganizationProfileRoute = createRoute({
  getParentRoute: organization,
  path: "/profile",
  beforeLoad: () => {
    throw redirect({ to: "/settings/account" });
  },
});

export const SettingsOrganizationProviderKeysRoute = createRoute({
  getParentRoute: organization,
  path: "/provider-keys",
  component: page("ProviderKeysPage"),
});

export const SettingsOrganizationUsageRoute = createRoute({
  getParentRoute: organization,
  path: "/usage",
  validateSearch: is.object({ period: oneOf("30d") }),
  component: page("UsagePage"),
});

export const SettingsWorkspacesWorkspaceIdSkillsRoute = createRoute({
  getParentRoute: settings,
  path: "/workspaces/$workspaceId/skills",
  validateSearch: is.object({ skill: is.pattern(skillName), place: is.pattern(skillPlace) }),
  component: page("SkillsPage"),
});

/** Developer pages exist only in builds that turn them on. */
const refuseOutsideDevelopment = () => {
  if (!__DEVELOPER_PAGES__) throw notFound();
};

export const DevChatCardsRoute = createRoute({
  getParentRoute: root,
  path: "/dev/chat-cards",
  validateSearch: is.object({ scheme: oneOf("light", "dark") }),
  beforeLoad: refuseOutsideDevelopment,
  component: page("DevChatCardsPage"),
});

export const DevGalleryRoute = createRoute({
  getParentRoute: root,
  path: "/dev/gallery",
  beforeLoad: refuseOutsideDevelopment,
  component: page("DevGalleryPage"),
});

export const DevModelRoute = createRoute({
  getParentRoute: root,
  path: "/dev/model",
  validateSearch: is.object({ src: is.withDefault(is.string, ""), poster: is.string }),
  beforeLoad: refuseOutsideDevelopment,
  component: page("DevModelPage"),
});

export const DevStatesRoute = createRoute({
  getParentRoute: root,
  path: "/dev/states",
  validateSearch: is.object({ only: oneOf("tasks") }),
  beforeLoad: refuseOutsideDevelopment,
  component: page("DevStatesPage"),
});
