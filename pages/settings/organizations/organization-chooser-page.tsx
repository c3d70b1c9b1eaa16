/*
 * Lets a signed-in person choose among organizations and invitations, or sends them on without
 * asking. Queries for the lists and the session feed `entryWithoutChoice`; if that yields an
 * entry, `useLeadOn` follows it while a loading screen is shown. Otherwise the page lists
 * invitations and organizations, whose buttons all act through `ways` and `invitations`. Those two
 * hooks share their pending and error state with the whole page, so one running action disables
 * the other rows, and one banner shows the most important error.
 */
import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useNavigate, useRouteContext } from "@tanstack/react-router";
import { useState } from "react";
import type { Organization } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { pendingLinkIsOauth, takePendingLink } from "~/pages/base/pending-links.ts";
import { loadDocument } from "~/pages/base/use-entrance.ts";
import { useLeadOn } from "~/pages/base/use-lead-on.ts";
import { AccountActions } from "~/pages/signin/account-actions.tsx";
import { AuthGate } from "~/pages/signin/auth-gate.tsx";
import { AuthLoadingScreen } from "~/pages/signin/entry-states.tsx";
import { GetZumoSection } from "~/pages/signin/get-zumo-section.tsx";
import { useSignOut } from "~/pages/signin/use-sign-out.tsx";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { EntryPage } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Fold } from "~/pages/ui/fold.tsx";
import { AddIcon, iconSize } from "~/pages/ui/icons.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { CreateOrganizationDialog } from "./create-organization-dialog.tsx";
import { entryWithoutChoice } from "./entry-without-choice.ts";
import { FormerOrganization } from "./former-organization.tsx";
import { InvitationRows } from "./invitation-rows.tsx";
import { NoOrganization } from "./no-organization.tsx";
import { OrganizationFullDialog } from "./organization-full-dialog.tsx";
import { OrganizationRow } from "./organization-row.tsx";
import { useFormerOrganization } from "./use-former-organization.ts";
import { useInvitations } from "./use-invitations.ts";
import { useOrganizationWays } from "./use-organization-ways.ts";

/**
 * Gives typed access to the search parameters of the route by its path, without importing the
 * route's module.
 */
const route = getRouteApi("/workspaces");
/**
 * Used only while the loaded answer has neither organizations nor invitations; as soon as one
 * arrives, polling stops.
 */
const invitationPollMs = 10_000;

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
  // "always" refetches on mount even if the cached lists are still fresh; `true` does so only once
  // they are stale. Someone who comes to choose thus gets current lists.
  const refetchOnMount = isChoosing ? "always" : true;
  const organizations = useQuery({
    ...organizationsQuery,
    refetchOnMount,
    // Whoever is told to ask for an invitation waits here for it.
    refetchInterval: ({ state: { data } }) =>
      data && !data.organizations.length && !data.invitations.length ? invitationPollMs : false,
  });
  const workspaces = useQuery({ ...workspacesQuery, refetchOnMount });
  const { data: session } = useQuery(sessionQuery);
  const invitations = useInvitations();
  const former = useFormerOrganization();
  const [isCreating, setCreating] = useState(false);

  const signingOut = useSignOut();
  // `mutateAsync` is passed, not `mutate`, because `ways.join` needs the promise: its result
  // carries the workspace id that decides where to go, and its rejection has to reach the leaving
  // logic.
  const ways = useOrganizationWays({
    fromInside: isChoosing,
    activeWorkspaceId: session?.activeWorkspaceId,
    accept: invitations.accept.mutateAsync,
  });

  // Read once, when the component mounts. The answer must not change between renders, although the
  // pending link is taken further down.
  const [isConnecting] = useState(() => !isChoosing && pendingLinkIsOauth());
  // Yields "link", a workspace to open, or nothing when the person has to choose. News about a
  // withdrawn invitation or a former organization is passed in as `hasNews`, so that it can count
  // in that decision.
  const entry = entryWithoutChoice({
    listed: organizations.data,
    workspaces: workspaces.data?.workspaces ?? [],
    isChoosing,
    isConnecting,
    hasNews: invitations.withdrawn.length > 0 || former.isTold,
  });
  // Both kinds of entry are reduced to one string, the word "link" or a workspace id, and the
  // callback tells them apart again. A workspace isn't opened while another way is pending or
  // after one has failed.
  useLeadOn(entry === "link" ? entry : entry?.id, (workspaceId) => {
    if (entry === "link") {
      // There may be no link left to take, and then no navigation happens. `replace` keeps the
      // chooser out of the history, so going back doesn't land here again.
      const link = takePendingLink();
      if (link) void navigate({ ...link, replace: true });
    } else if (!ways.isPending && !ways.error) ways.open(workspaceId);
  });

  // `isLoading` is true only during a first fetch without data. Polls and refetches in the
  // background therefore don't swap the page for the loading screen.
  const isLoading = organizations.isLoading || workspaces.isLoading;
  // A failed opening lifts the loading screen, so that the person sees the error and can choose by
  // hand. A link keeps the screen up regardless.
  const isLedOn = entry === "link" || (entry && !ways.error);
  if (isLoading || isLedOn) return <AuthLoadingScreen />;

  const list = organizations.data?.organizations ?? [];
  // Undefined when the person can't see a workspace of that organization; the row then disables
  // its opening button.
  const workspaceOf = ({ id }: Organization) =>
    workspaces.data?.workspaces.find(({ organizationId }) => organizationId === id)?.id;
  const isBusy = ways.isPending || invitations.decline.isPending;
  // Requires loaded data, so a failed first load isn't mistaken for having no organization.
  // Withdrawn invitations don't count as content: with only those left, the page is empty and
  // `NoOrganization` tells of them.
  const isEmpty = !!organizations.data && !list.length && !invitations.current.length;
  const listError = organizations.error ?? workspaces.error;
  // Leaves out errors that a card or the full dialog explains already, so the banner doesn't
  // repeat them.
  const answerError = [ways.error, invitations.decline.error].find((one) => one && !invitations.isTold(one));
  // List errors come first, and they alone get a retry, which refetches both lists. Errors of
  // joining, declining or signing out are shown without one.
  const error = listError ?? answerError ?? signingOut.error;
  // The notice steps back when `NoOrganization` already names the former organization, and when an
  // invitation, current or withdrawn, comes from that same organization.
  const isFormerShown =
    !!former.organization &&
    !isEmpty &&
    ![...invitations.current, ...invitations.withdrawn].some(
      ({ organizationId }) => organizationId === former.organization?.id,
    );
  // `alone` counts `seen`, not `current`: with two invitations seen and one gone since, it stays
  // false. After creating an organization, someone who came from inside goes through
  // `loadDocument`, anyone else through the router.
  return (
    <EntryPage
      actions={
        <>
          {isChoosing && (
            <Button variant="ghost" size="sm" render={<Link to="/" />}>
              Back
            </Button>
          )}
          <AccountActions leave={signingOut} />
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
          <FormerOrganization
            name={former.organization.name}
            isShown={isFormerShown}
            onDismiss={former.dismiss}
          />
        )}
        <InvitationRows
          invitations={invitations}
          ways={ways}
          fetchedAt={organizations.dataUpdatedAt}
          alone={invitations.seen.length === 1 && !list.length}
          disabled={isBusy}
          hidesWithdrawn={isEmpty}
        />
        {list.map((organization) => (
          <OrganizationRow
            key={organization.id}
            organization={organization}
            workspaceId={workspaceOf(organization)}
            disabled={isBusy}
            opening={ways.isEntering(workspaceOf(organization))}
            onOpen={ways.open}
            openingSettings={ways.isEntering(organization.id)}
            onOpenSettings={ways.openSettings}
          />
        ))}
        {!portal && !isEmpty && (
          <Button variant="secondary" className="mt-3 self-center" onClick={() => setCreating(true)}>
            <AddIcon size={iconSize.md} aria-hidden />
            Create organization
          </Button>
        )}
      </div>
      {ways.question}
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
        reopens={isChoosing}
        onCreated={() => (isChoosing ? loadDocument("/") : navigate({ to: "/" }))}
      />
    </EntryPage>
  );
}
