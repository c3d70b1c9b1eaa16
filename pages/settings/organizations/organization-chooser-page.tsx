import { useMutation, useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useNavigate, useRouteContext } from "@tanstack/react-router";
import { useEffect, useEffectEvent, useState } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { pendingLinkIsOauth, takePendingLink } from "~/pages/base/pending-links.ts";
import { hasUnsavedWork, leaveWithoutAsking } from "~/pages/base/unsaved-work.ts";
import { AccountActions } from "~/pages/signin/account-actions.tsx";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { AuthLoadingScreen } from "~/pages/signin/entry-states.tsx";
import { GetZumoSection } from "~/pages/signin/get-zumo-section.tsx";
import { InvitationCard } from "~/pages/signin/invitation/invitation-card.tsx";
import { LeaveDialog } from "~/pages/signin/leave-dialog.tsx";
import { useSignOut } from "~/pages/signin/use-sign-out.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { EntryPage } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Fold } from "~/pages/ui/fold.tsx";
import { AddIcon, iconSize } from "~/pages/ui/icons.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { CreateOrganizationDialog } from "./create-organization-dialog.tsx";
import { InvitationRow } from "./invitation-row.tsx";
import { NoOrganization } from "./no-organization.tsx";
import { OrganizationFullDialog } from "./organization-full-dialog.tsx";
import { OrganizationRow } from "./organization-row.tsx";
import { loadDocument, useEntrance } from "~/pages/base/use-entrance.ts";
import { useFormerOrganization } from "./use-former-organization.ts";
import { useInvitations } from "./use-invitations.ts";

const route = getRouteApi("/workspaces");

/** Where a person picks the organization to work in; with a single one the app opens by itself. */
export function OrganizationChooserPage() {
  return (
    <AuthGate personal>
      <OrganizationChooser />
    </AuthGate>
  );
}

function OrganizationChooser() {
  const { choose: isChoosing = false } = route.useSearch();
  const { portal } = useRouteContext({ from: "__root__" });
  const navigate = useNavigate();
  const refetchOnMount = isChoosing ? "always" : true;
  const organizations = useQuery({ ...organizationsQuery, refetchOnMount });
  const workspaces = useQuery({ ...workspacesQuery, refetchOnMount });
  const { data: session } = useQuery(sessionQuery);
  const enter = useEntrance(isChoosing);
  const invitations = useInvitations(enter);
  const former = useFormerOrganization();
  const [isCreating, setCreating] = useState(false);

  const open = useMutation({
    mutationFn: async (workspaceId: string) => {
      await workspaceClient.selectWorkspace({ workspaceId });
      await enter("/");
    },
  });
  const openSettings = useMutation({
    mutationFn: async (organizationId: string) => {
      await organizationClient.selectOrganization({ organizationId });
      await enter("/settings/organization");
    },
  });
  const leave = useSignOut();
  /** Waits for the person to let go of what isn't saved: the service must not switch before. */
  const [waiting, setWaiting] = useState<() => Promise<unknown>>();
  const begin = (step: () => Promise<unknown>): void => {
    if (isChoosing && hasUnsavedWork()) setWaiting(() => step);
    else void step().catch(() => {});
  };

  const list = organizations.data?.organizations ?? [];
  const workspaceOf = ({ id }: Organization) =>
    workspaces.data?.workspaces.find(({ organizationId }) => organizationId === id)?.id;

  const [isOauthHandOff] = useState(() => !isChoosing && pendingLinkIsOauth());
  const hasNoInvitations = organizations.data?.invitations.length === 0;
  const goesToOauth = isOauthHandOff && hasNoInvitations;
  const onlyWorkspace = hasNoInvitations && list.length === 1 ? workspaceOf(list[0]!) : undefined;
  const opensItself =
    !isOauthHandOff &&
    !isChoosing &&
    !invitations.withdrawn.length &&
    !former.organization &&
    !former.isDismissed &&
    !former.isChecking &&
    !!onlyWorkspace;

  const handOff = useEffectEvent(() => {
    const link = takePendingLink();
    if (link) void navigate({ ...link, replace: true });
  });
  useEffect(() => {
    if (goesToOauth) handOff();
  }, [goesToOauth]);
  const openOnce = useEffectEvent((workspaceId: string) => {
    if (open.isIdle) open.mutate(workspaceId);
  });
  useEffect(() => {
    if (opensItself && onlyWorkspace) openOnce(onlyWorkspace);
  }, [opensItself, onlyWorkspace]);

  const isLoading = organizations.isLoading || workspaces.isLoading;
  if (goesToOauth || isLoading || (opensItself && !open.isError)) return <AuthLoadingScreen />;

  const isBusy = [open, openSettings, invitations.join, invitations.decline].some(
    ({ isPending }) => isPending,
  );
  const isEmpty = !!organizations.data && !list.length && !invitations.current.length;
  const isAlone = invitations.seen.length === 1 && !list.length;
  const listError = organizations.error ?? workspaces.error;
  const error = listError ?? open.error ?? openSettings.error ?? invitations.error ?? leave.error;
  const isFormerShown =
    !!former.organization &&
    !isEmpty &&
    ![...invitations.current, ...invitations.withdrawn].some(
      ({ organizationId }) => organizationId === former.organization?.id,
    );
  return (
    <EntryPage
      actions={
        <>
          {isChoosing && (
            <Button variant="ghost" size="sm" render={<Link to="/" />}>
              Back
            </Button>
          )}
          <AccountActions leave={leave} />
        </>
      }
    >
      <div className="flex w-full max-w-140 flex-col gap-3">
        <PageHeading
          eyebrow={session?.user?.email}
          title={invitations.current.length && !list.length ? "You're invited" : "Choose an organization"}
        />
        {!!error && (
          <ErrorNotice
            variant="banner"
            error={error}
            retry={listError ? () => Promise.all([organizations.refetch(), workspaces.refetch()]) : undefined}
            retrying={organizations.isFetching || workspaces.isFetching}
          />
        )}
        {isEmpty && (
          <Fold shown appear={invitations.seen.length > 0}>
            <Card>
              <NoOrganization
                isWithdrawn={invitations.withdrawn.length > 0}
                former={former.organization?.name}
                onCreate={() => setCreating(true)}
              />
            </Card>
          </Fold>
        )}
        {isEmpty && portal && <GetZumoSection />}
        {former.organization && (
          <Fold shown={isFormerShown}>
            <InvitationCard
              greyed
              organization={former.organization.name}
              tag="No longer a member"
              line={`Ask an admin at ${former.organization.name} to invite you again.`}
              dismiss={{
                label: `Dismiss the notice about ${former.organization.name}`,
                action: former.dismiss,
              }}
            />
          </Fold>
        )}
        {invitations.seen.map((invitation) => (
          <InvitationRow
            key={invitation.id}
            invitation={invitation}
            invitations={invitations}
            fetchedAt={organizations.dataUpdatedAt}
            alone={isAlone}
            isEmpty={isEmpty}
            disabled={isBusy}
          />
        ))}
        {list.map((organization) => (
          <OrganizationRow
            key={organization.id}
            organization={organization}
            workspaceId={workspaceOf(organization)}
            disabled={isBusy}
            opening={open.isPending && open.variables === workspaceOf(organization)}
            onOpen={(workspaceId) => begin(() => open.mutateAsync(workspaceId))}
            openingSettings={openSettings.isPending && openSettings.variables === organization.id}
            onOpenSettings={(id) => begin(() => openSettings.mutateAsync(id))}
          />
        ))}
        {!portal && !isEmpty && (
          <Button variant="secondary" className="mt-3 self-center" onClick={() => setCreating(true)}>
            <AddIcon size={iconSize.md} aria-hidden />
            Create organization
          </Button>
        )}
      </div>
      <LeaveDialog
        open={waiting !== undefined}
        onStay={() => setWaiting(undefined)}
        onLeave={() => {
          setWaiting(undefined);
          const askAgain = leaveWithoutAsking();
          void waiting?.().catch(askAgain);
        }}
      />
      <OrganizationFullDialog
        admin={false}
        open={invitations.full.open}
        organization={invitations.full.name}
        limit={invitations.full.limit}
        onClose={invitations.full.close}
      />
      <CreateOrganizationDialog
        open={isCreating}
        onOpenChange={setCreating}
        onCreated={() => void (isChoosing ? loadDocument("/") : navigate({ to: "/" }))}
      />
    </EntryPage>
  );
}
