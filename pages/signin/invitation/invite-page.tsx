/*
 * Looks up the invitation behind the `code` in the address and, at the same time, the session, and
 * decides from both what to show. If the invitation is good and belongs to whoever is signed in,
 * they are sent on to `/workspaces` behind a loading screen. Everybody else gets `Invitation`,
 * which offers to sign in, to switch the account, or, once the invitation is gone or expired, a
 * way to leave.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useRouteContext } from "@tanstack/react-router";
import type { LookUpInvitationResponse } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { OrganizationRole } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { isFinalError, isResourceExhausted, isNotFound } from "~/pages/api/errors.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useRedirect } from "~/pages/base/use-lead-on.ts";
import { Button } from "~/pages/ui/button.tsx";
import { Card } from "~/pages/ui/card.tsx";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { EntryPage } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { MailIcon } from "~/pages/ui/icons.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { Skeleton, SkeletonShape, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { AccountActions } from "../account-actions.tsx";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { useSignOut } from "../use-sign-out.tsx";
import { InvitationCard } from "./invitation-card.tsx";
import { invitationExpiryText, invitationLine, isolate } from "./texts.ts";

const route = getRouteApi("/invite");
const triesAfterFailure = 3;

/** Leads an invited person to their organization, by way of the right account. */
export function InvitePage() {
  const { code = "" } = route.useSearch();
  const { sessionCookie } = useRouteContext({ from: "__root__" });
  const session = useQuery(sessionQuery);
  const lookup = useQuery({
    queryKey: queryKeys.invitationLink(code),
    // That an invitation is gone is an answer, too, and takes the place of what was known of it.
    queryFn: () =>
      organizationClient.lookUpInvitation({ code }).catch((error: unknown) => {
        if (isNotFound(error)) return null;
        throw error;
      }),
    // `failures` is 0 after the first attempt, so there are at most three more. Final errors and
    // exhausted limits are shown at once, as asking again soon wouldn't help.
    retry: (failures, error) =>
      failures < triesAfterFailure && !isFinalError(error) && !isResourceExhausted(error),
  });
  const user = session.data?.user;
  // An expired invitation doesn't count even for the person it was meant for, who then stays here
  // and reads that it has expired.
  const isTheirs = !!user && !!lookup.data && !lookup.data.expired && lookup.data.yours;
  // Comes before the early return below, since hooks have to run in the same order on each render.
  useRedirect(isTheirs ? "/workspaces" : undefined);

  // While the session loads, the cookie decides: only a plain `false` rules out that somebody is
  // signed in, and not knowing counts as maybe. Without this, a signed-in person could briefly be
  // told to sign in.
  const maybeSignedIn = !!user || (session.isPending && sessionCookie !== false);
  // Somebody known to be signed out doesn't wait here: they go on to `Invitation`, which has a
  // placeholder of its own while the lookup runs.
  if (isTheirs || (maybeSignedIn && (lookup.isPending || session.isPending))) return <AuthLoadingScreen />;
  return <Invitation lookup={lookup} ownEmail={user?.email} />;
}

interface Lookup {
  readonly data: LookUpInvitationResponse | null | undefined;
  /**
   * Serves as the present when the days left are counted, so the text fits the moment of the
   * answer and doesn't change with a mere render.
   */
  readonly dataUpdatedAt: number;
  readonly error: Error | null;
  readonly isPending: boolean;
  readonly isFetching: boolean;
  readonly refetch: () => unknown;
}

function Invitation({
  lookup,
  ownEmail,
}: {
  readonly lookup: Lookup;
  readonly ownEmail: string | undefined;
}) {
  // Undefined while nothing is known, null once the invitation is gone or expired. The comparison
  // with `null` further down has to stay strict, or a lookup that is still running or has failed
  // would read as an unavailable invitation.
  const usable = lookup.data?.expired ? null : lookup.data;
  const leave = useSignOut({ email: usable?.email });
  // Without any address the heading gets a non-breaking space, which keeps its line from
  // collapsing and the title from moving once an address is known.
  return (
    <EntryPage actions={ownEmail && <AccountActions leave={leave} />}>
      <div className="flex w-full max-w-120 flex-col gap-4">
        <PageHeading
          eyebrow={ownEmail ?? usable?.email ?? "\u00a0"}
          title={lookup.isPending || usable ? "You're invited" : "Your invitation"}
        />
        {!!leave.error && <ErrorNotice variant="banner" error={leave.error} />}
        {lookup.isPending && <LoadingCard />}
        {lookup.error && (
          <ErrorNotice
            variant="banner"
            error={lookup.error}
            retry={isResourceExhausted(lookup.error) ? undefined : lookup.refetch}
            retrying={lookup.isFetching}
          />
        )}
        {usable && (
          <InvitationCard
            alone
            organization={usable.organizationName}
            line={invitationLine(usable.inviter, usable.role === OrganizationRole.ADMIN, usable.spaces)}
            expiry={
              usable.expiresAt && invitationExpiryText(timestampMs(usable.expiresAt), lookup.dataUpdatedAt)
            }
            help={
              ownEmail
                ? `It was sent to ${isolate(usable.email)}. You're signed in as ${isolate(ownEmail)}.`
                : `Sign in with ${isolate(usable.email)} to join.`
            }
          >
            {ownEmail ? (
              <Button variant="secondary" pending={leave.isPending} onClick={leave.signOut}>
                Switch account
              </Button>
            ) : (
              <Button render={<Link to="/login" search={{ email: usable.email }} />}>Sign in to join</Button>
            )}
          </InvitationCard>
        )}
        {usable === null && <Unavailable expired={!!lookup.data?.expired} isSignedIn={!!ownEmail} />}
      </div>
    </EntryPage>
  );
}

/**
 * Repeats the padding and the order of the large invitation card, so that little moves when that
 * takes its place.
 */
function LoadingCard() {
  return (
    <Skeleton label="Loading invitation">
      <Card className="flex flex-col items-center gap-4 p-8">
        <SkeletonShape className="size-12 rounded-full" />
        <SkeletonShape shape="title" />
        <div className="w-64 max-w-full">
          <SkeletonText lines={2} />
        </div>
        <SkeletonShape className="h-9 w-32" />
        <SkeletonShape className="w-24" />
      </Card>
    </Skeleton>
  );
}

/**
 * The two flags are independent: `expired` picks the explanation, `isSignedIn` the way out.
 */
function Unavailable({ expired, isSignedIn }: { readonly expired: boolean; readonly isSignedIn: boolean }) {
  return (
    <Card>
      <EmptyState
        size="section"
        icon={MailIcon}
        title={expired ? "This invitation has expired" : "This invitation is no longer available"}
        description={
          expired
            ? "Invitations last 7 days. Ask an organization admin for a new one."
            : "It may have been withdrawn or already answered. Ask an organization admin to invite you again."
        }
        action={
          isSignedIn
            ? { label: "Go to Zumo", render: <Link to="/workspaces" /> }
            : { label: "Sign in", render: <Link to="/login" /> }
        }
      />
    </Card>
  );
}
