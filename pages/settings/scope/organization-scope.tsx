/*
 * Finds the active organization and hands it to the settings pages nested in the layout's outlet.
 * The session names the active id, the list of organizations supplies the object with that id, and
 * a context carries it down. The pages read it through the hook, so they needn't deal with
 * loading, a failed list or a missing organization themselves.
 */
import { useQuery } from "@tanstack/react-query";
import { Link, Navigate, Outlet } from "@tanstack/react-router";
import { createContext, type ReactNode, useContext } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsLoading } from "./settings-loading.tsx";

const OrganizationContext = createContext<Organization | undefined>(undefined);

/** Frames the pages that manage the active organization. */
export function OrganizationSettingsLayout() {
  return (
    <OrganizationScope>
      <Outlet />
    </OrganizationScope>
  );
}

/** The organization that the page around it manages. */
export function useOrganization(): Organization {
  const organization = useContext(OrganizationContext);
  // The context's default is undefined, so a page rendered outside the layout fails here at once
  // instead of working on with no organization.
  if (!organization) throw new Error("Settings require an active organization");
  return organization;
}

/** Renders its children only with an active organization, and afresh for each. */
function OrganizationScope({ children }: { readonly children: ReactNode }) {
  const { left } = useLeftOrganization();
  const { data: session } = useQuery(sessionQuery);
  const list = useQuery(organizationsQuery);
  // This stands before the checks of the list, so whoever has left is led away whether the list is
  // loading, has failed or no longer holds the organization.
  if (left) return <Navigate to="/workspaces" replace />;
  if (list.isPending) return <SettingsLoading />;
  // Data is tested rather than the error, so a later refetch that fails leaves the page standing
  // on the list it already had.
  if (!list.data) return FirstQueryError(list);
  const organization = list.data.organizations.find(({ id }) => id === session?.activeOrganizationId);
  if (!organization) return <NoOrganization />;
  // The key remounts the pages when another organization becomes active, so nothing typed for one
  // carries over to the next. A refetched object with the same id only updates the value.
  return (
    <OrganizationContext key={organization.id} value={organization}>
      {children}
    </OrganizationContext>
  );
}

function NoOrganization() {
  return (
    <>
      <PageHeading
        title="Organization settings"
        description="Choose an organization to manage its people and settings."
      />
      <Link to="/workspaces" className={buttonVariants()}>
        Choose an organization
      </Link>
    </>
  );
}
