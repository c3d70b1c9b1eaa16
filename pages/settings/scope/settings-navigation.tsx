/*
 * Renders the list of settings links and decides which of them apply. The session gives the active
 * organization's id, the list of organizations gives its features, and the filter drops what it
 * lacks; the index page uses that filter too. The current path then marks one link as the current
 * page and brings it into view.
 */
import { useQuery } from "@tanstack/react-query";
import { Link, useLocation } from "@tanstack/react-router";
import { useEffect, useRef } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { iconSize } from "~/pages/ui/icons.tsx";
import { listRowVariants } from "~/pages/ui/rows.tsx";
import { type NavigationItem, settingsDestinations } from "./settings-destinations.ts";

interface SettingsNavigationProps {
  readonly items?: readonly NavigationItem[];
  readonly label?: string;
  readonly workspaceId?: string;
}

/** The way between the pages of the settings. */
export function SettingsNavigation({
  items = settingsDestinations,
  label = "Settings navigation",
  workspaceId = "",
}: SettingsNavigationProps) {
  const shown = useFilteredItems(items);
  const path = useLocation({ select: ({ pathname }) => pathname });
  const region = useRef<HTMLElement>(null);
  // On a narrow or scrolled list the current link may be out of sight. With "nearest", nothing
  // moves when it is already visible. The path is escaped because it stands inside a quoted
  // selector.
  useEffect(() => {
    region.current?.querySelector(`[href="${CSS.escape(path)}"]`)?.scrollIntoView({ block: "nearest" });
  }, [path]);
  return (
    <nav ref={region} aria-label={label} className="flex flex-col gap-px">
      {shown.map(({ title, to, icon: Icon }) => {
        const isDisabled = to.includes("$workspaceId") && !workspaceId;
        // The link itself takes the pattern and its parameters, while this filled-in address is
        // only compared with the path. For the workspace "w1", the entry for skills gives
        // "/settings/workspaces/w1/skills".
        const address = to.replace("$workspaceId", workspaceId);
        return (
          <Link
            key={to}
            to={to}
            // The router wants one for a disabled link, too.
            params={{ workspaceId: workspaceId || "none" }}
            disabled={isDisabled}
            activeOptions={{ exact: true, includeSearch: false }}
            aria-current={path === address ? "page" : undefined}
            aria-disabled={isDisabled || undefined}
            className={cn(listRowVariants(), "text-fg-secondary", isDisabled && "opacity-50")}
          >
            <Icon size={iconSize.md} />
            <span className="min-w-0 flex-1 truncate">{title}</span>
          </Link>
        );
      })}
    </nav>
  );
}

/** Leaves out what the active organization doesn't have. */
export function useFilteredItems<Item extends Pick<NavigationItem, "feature">>(
  items: readonly Item[],
): readonly Item[] {
  const organization = useActiveOrganization();
  // While the organization is unknown, entries that need a feature stay hidden, so they appear
  // late rather than vanish after being shown.
  return items.filter(({ feature }) => !feature || organization?.[feature]);
}

function useActiveOrganization(): Organization | undefined {
  // The empty id covers a session that is still loading, one without a user and one without an
  // active organization.
  const { data: activeId = "" } = useQuery({
    ...sessionQuery,
    select: ({ user, activeOrganizationId }) => (user ? activeOrganizationId : ""),
  });
  // The list isn't fetched before there is an id to look for, so somebody who is signed out causes
  // no request for it.
  return useQuery({
    ...organizationsQuery,
    enabled: activeId !== "",
    select: ({ organizations }) => organizations.find(({ id }) => id === activeId),
  }).data;
}
