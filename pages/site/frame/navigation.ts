/*
 * Holds the link lists that the header's menus, the navigation sheet and the footers share. The
 * site flags are read once, when the module loads, and decide which entries exist; components then
 * just check whether a list is empty. Paths are typed by the router.
 */
import type { LinkProps } from "@tanstack/react-router";
import type { ComponentType } from "react";
import {
  ApiIcon,
  CloudComputerIcon,
  ConnectionsIcon,
  IdeaIcon,
  MoneyIcon,
  OrganizationIcon,
  SparklesIcon,
} from "~/pages/ui/icons.tsx";
import { siteFlags } from "../flags.ts";
import { siteAudiences } from "../site-audiences.ts";

/**
 * Drops undefined from the router's type, so a link can't be declared without a target.
 */
type SitePath = NonNullable<LinkProps["to"]>;

interface SiteLink {
  readonly label: string;
  readonly to: SitePath;
}

export interface SiteMenuItem extends SiteLink {
  readonly description: string;
  readonly icon: ComponentType<{ readonly size?: number | string }>;
}

/**
 * An empty list when the flag is off, which hides the Products menu, its part of the sheet and its
 * footer group together.
 */
export const productMenuItems: readonly SiteMenuItem[] = siteFlags.products
  ? [
      { label: "Zumo", to: "/zumo", description: "Your creative computer", icon: SparklesIcon },
      { label: "MCP", to: "/mcp", description: "Creative tools for your agent", icon: ConnectionsIcon },
      { label: "API", to: "/api", description: "Creative Agent API", icon: ApiIcon },
      {
        label: "Cloud",
        to: "/cloud",
        description: "Infrastructure for creative work",
        icon: CloudComputerIcon,
      },
    ]
  : [];

/**
 * Has two entries, or three with research on. The “as const” on the spread entry keeps its path a
 * literal; widened to string, it would no longer fit SitePath.
 */
export const siteMenuLinks: readonly SiteMenuItem[] = [
  { label: "Pricing", to: "/pricing", description: "Find your way to create", icon: MoneyIcon },
  {
    label: "Enterprise",
    to: "/enterprise",
    description: "Zumo for your organization",
    icon: OrganizationIcon,
  },
  ...(siteFlags.research
    ? [
        {
          label: "Research",
          to: "/research",
          description: "Advancing the creative computer",
          icon: IdeaIcon,
        } as const,
      ]
    : []),
];

/**
 * Follows the order of the keys in siteAudiences, which is thus the order of the cards and footer
 * links.
 */
export const siteAudienceList = siteFlags.madeForYou ? Object.values(siteAudiences) : [];

/**
 * Groups may have no links here; SiteFooter drops those. It also looks for the title “Legal” to
 * add the privacy settings, so renaming that title takes them away.
 */
export const siteFooterGroups: readonly { readonly title: string; readonly links: readonly SiteLink[] }[] = [
  { title: "Products", links: productMenuItems },
  { title: "For You", links: siteAudienceList.map(({ name, to }) => ({ label: name, to })) },
  {
    title: "Company",
    links: [
      { label: "About", to: "/team" },
      { label: "Blog", to: "/blog" },
      { label: "Enterprise", to: "/enterprise" },
      { label: "Join us", to: "/join-us" },
    ],
  },
  {
    title: "Resources",
    links: [
      ...(siteFlags.research ? [{ label: "Research", to: "/research" } as const] : []),
      { label: "Docs", to: "/docs" },
      { label: "Pricing", to: "/pricing" },
      { label: "Changelog", to: "/changelog" },
      { label: "Brand kit", to: "/brand-kit" },
    ],
  },
  {
    title: "Legal",
    links: [
      { label: "Privacy", to: "/privacy" },
      { label: "Terms", to: "/terms" },
    ],
  },
];

/**
 * A hand-picked list that no flag changes, separate from the groups above: a changed path has to
 * be updated in both.
 */
export const compactFooterLinks: readonly SiteLink[] = [
  { label: "Blog", to: "/blog" },
  { label: "Docs", to: "/docs" },
  { label: "Pricing", to: "/pricing" },
  { label: "Privacy", to: "/privacy" },
  { label: "Terms", to: "/terms" },
];
