/*
 * Holds the links of the settings as plain data, which the navigation filters, completes and
 * renders. An entry with a feature is dropped unless the active organization has it, and an
 * address with the workspace parameter stays disabled until a workspace is known.
 */
import type { LinkProps } from "@tanstack/react-router";
import type { ComponentType } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import {
  ApiIcon,
  BillingIcon,
  ComputerIcon,
  ConnectionsIcon,
  OrganizationIcon,
  PeopleIcon,
  PersonIcon,
  SkillIcon,
  UsageIcon,
} from "~/pages/ui/icons.tsx";

export interface NavigationItem {
  readonly title: string;
  /** May hold the parameter "$workspaceId". */
  readonly to: NonNullable<LinkProps["to"]>;
  /**
   * The size is optional here, though the navigation passes one so that the icons match.
   */
  readonly icon: ComponentType<{ readonly size?: number }>;
  /** What the organization must have for it. */
  readonly feature?: keyof Pick<Organization, "publicApi" | "connections">;
}

/**
 * The links appear in this order. Each address also serves as the React key of its link, so no two
 * entries may share one.
 */
export const settingsDestinations: readonly NavigationItem[] = [
  { title: "Account", to: "/settings/account", icon: PersonIcon },
  { title: "Organization", to: "/settings/organization", icon: OrganizationIcon },
  { title: "Members", to: "/settings/organization/people", icon: PeopleIcon },
  { title: "Skills", to: "/settings/workspaces/$workspaceId/skills", icon: SkillIcon },
  { title: "Computers", to: "/computers", icon: ComputerIcon },
  { title: "Billing", to: "/settings/organization/billing", icon: BillingIcon },
  { title: "API keys", to: "/settings/organization/api-keys", icon: ApiIcon, feature: "publicApi" },
  {
    title: "Connections",
    to: "/settings/organization/connections",
    icon: ConnectionsIcon,
    feature: "connections",
  },
  { title: "Usage", to: "/settings/organization/usage", icon: UsageIcon },
];
