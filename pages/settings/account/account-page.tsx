/*
 * Lays out the account settings: profile and approvals for the active organization, then
 * appearance, devices and account deletion. The page reads the session and the organizations, and
 * Profile reads both queries again from the shared cache to pick what its part shows. In a portal,
 * the approvals and sound settings are left out.
 */
import { useQuery } from "@tanstack/react-query";
import { Link, useRouteContext } from "@tanstack/react-router";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsField, SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { AppearanceSection } from "./appearance-section.tsx";
import { ApprovalsSection } from "./approvals-section.tsx";
import { DeleteAccountSection } from "./delete-account-section.tsx";
import { DevicesSection } from "./devices-section.tsx";
import { EmailRow, ProfileLoading, ProfileSection } from "./profile-section.tsx";

/** The person's own settings. */
export function AccountPage() {
  const { data: session } = useQuery(sessionQuery);
  const organizations = useQuery(organizationsQuery);
  const { portal } = useRouteContext({ from: "__root__" });
  // Without a user there is no email for the sections below, so nothing is rendered. The hooks
  // stay above this return because React needs them called in the same order on each render.
  if (!session?.user) return null;
  const { email } = session.user;
  // Called as a plain function, not as an element, so that its result can be tested with ??. A
  // failure takes the place of the sections; if it gives none while the query is in error, the
  // banner appears under the profile instead.
  const failure = FirstQueryError(organizations);
  return (
    <>
      <PageHeading title="Account" description="Your profile and how Zumo looks." />
      {failure ?? (
        <>
          <Profile email={email} hasApprovals={!portal} />
          {organizations.isError && (
            <ErrorNotice
              variant="banner"
              className="mt-8"
              error={organizations.error}
              retry={organizations.refetch}
              retrying={organizations.isFetching}
            />
          )}
          <AppearanceSection hasSounds={!portal} />
          <DevicesSection />
          <DeleteAccountSection email={email} />
        </>
      )}
    </>
  );
}

interface ProfileProps {
  readonly email: string;
  readonly hasApprovals: boolean;
}

/** What the person has set for the organization that is open. */
function Profile({ email, hasApprovals }: ProfileProps) {
  const { data: session } = useQuery(sessionQuery);
  const list = useQuery(organizationsQuery);
  const organizations = list.data?.organizations ?? [];
  // Undefined while the list is loading, and also when the session's organization isn't in it; the
  // checks below tell these two apart.
  const active = organizations.find(({ id }) => id === session?.activeOrganizationId);
  // The key on the wrapper remounts both sections when another organization becomes active, so
  // that no half-edited state carries over to it.
  if (active)
    return (
      <div key={active.id}>
        <ProfileSection organization={active} email={email} isOneOfMany={organizations.length > 1} />
        {hasApprovals && <ApprovalsSection organization={active} />}
      </div>
    );
  // Comes after the check for an active organization, so data already in the cache is shown in
  // preference to the placeholder.
  if (list.isPending) return <ProfileLoading email={email} hasApprovals={hasApprovals} />;
  return (
    <SettingsSection title="Profile">
      <SettingsField title="Choose an organization to manage your name and photo.">
        <Link to="/workspaces" className={buttonVariants({ variant: "secondary" })}>
          Choose organization
        </Link>
      </SettingsField>
      <EmailRow email={email} />
    </SettingsSection>
  );
}
