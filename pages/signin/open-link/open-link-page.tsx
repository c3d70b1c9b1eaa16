/*
 * Takes a link from the address, finds where it leads and goes there, asking first when it leaves
 * the active workspace without coming from the app itself. The outer component puts the link aside
 * for people who must sign in or finish the onboarding first. The inner one combines what was
 * found with the session and then either navigates directly or hands the place to the reopening.
 * Failures, dead links and the question are all drawn from that same state.
 */
import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useLocation, useNavigate } from "@tanstack/react-router";
import { useEffect, useState } from "react";
import { needsOnboarding, organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { consumeHandedLink, rememberPendingLink } from "~/pages/base/pending-links.ts";
import { useLeadOn } from "~/pages/base/use-lead-on.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { AuthGate } from "../auth-gate.tsx";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { LinkUnavailableNotice } from "./link-unavailable-notice.tsx";
import { useFoundLink } from "./use-found-link.ts";
import { useReopening } from "./use-reopening.ts";

const route = getRouteApi("/open");

/** Opens a link to a place or a file, wherever among the person's organizations it lies. */
export function OpenLinkPage() {
  const { link = "" } = route.useSearch();
  const { data: session } = useQuery(sessionQuery);
  const { held } = useLeftOrganization();
  // The gate sends these people elsewhere first; the link waits for them.
  const isLater = !!session && (!session.user || (needsOnboarding(session) && !held));
  // The link is kept as pending, from where the end of the onboarding takes it up again, and the
  // handed one is used up so that it isn't opened twice.
  useEffect(() => {
    if (!isLater || !link) return;
    rememberPendingLink(link);
    consumeHandedLink(link);
  }, [isLater, link]);
  return (
    <AuthGate personal>
      <LinkOpener link={link} />
    </AuthGate>
  );
}

function LinkOpener({ link }: { readonly link: string }) {
  const { data: session } = useQuery(sessionQuery);
  const organizations = useQuery(organizationsQuery);
  const isOwn = useLocation({ select: ({ state }) => state.ownLink === true });
  const navigate = useNavigate();
  // Holds the confirmed link itself rather than a yes, so that a different link arriving on the
  // same page has to be confirmed anew.
  const [confirmed, setConfirmed] = useState<string>();
  const found = useFoundLink(link);
  const stay = () => void navigate({ to: "/", search: {}, replace: true });
  const reopening = useReopening(link, stay);
  // The cleanup runs when another link takes over or the page goes away, so the link counts as
  // handed until then.
  useEffect(() => () => consumeHandedLink(link), [link]);

  const place = found.is === "place" ? found : undefined;
  // Also true while both sides are undefined, so whatever uses it has to check place as well.
  const isHere = place?.workspace === session?.activeWorkspaceId;
  const isAllowed = isHere || isOwn || confirmed === link;
  // Once a reopening has begun, the way remains "there" even when the session already names the
  // new workspace as active. Otherwise the key below would change from "there" to "here" halfway,
  // and the page would lead on a second time.
  const way = isHere && !reopening.isBegun ? "here" : "there";
  // All that this page does by itself, anew with each press. Whatever it waits for otherwise is being read, or asked.
  useLeadOn(place && isAllowed ? `${way} ${place.workspace} ${place.href}` : undefined, () => {
    // Both ways rely on place being set, as the key above exists only with it. Replacing the entry
    // keeps the Back button from opening the link again.
    if (way === "here") void navigate({ ...place!.target, replace: true });
    else reopening.openAt(place!);
  });

  // A link that couldn't be read comes before a failed reopening, and the retry belongs to
  // whichever failure is shown.
  const failure = found.is === "failed" ? found : reopening.failure;
  if (failure)
    return (
      <ErrorNotice
        variant="page"
        error={failure.error}
        action={
          <>
            <Button size="sm" round variant="secondary" onClick={() => void failure.retry()}>
              Try again
            </Button>
            <Button size="sm" round variant="ghost" render={<Link to="/" search={{}} />}>
              Back to Chat
            </Button>
          </>
        }
      />
    );
  if (found.is === "nowhere") return <LinkUnavailableNotice />;

  // Stays undefined until the organizations are read, or if they don't include this one; the
  // question then gets its general title.
  const organization = organizations.data?.organizations.find(({ id }) => id === place?.organizationId);
  return (
    <>
      <AuthLoadingScreen />
      <ConfirmDialog
        open={!!place && !isAllowed}
        onOpenChange={(isOpen) => !isOpen && stay()}
        title={organization ? `Open in ${organization.name}?` : "Open in another organization?"}
        description="This link is in another of your organizations, which Zumo switches to."
        action="Open"
        tone="primary"
        ready={!organizations.isPending}
        onConfirm={() => setConfirmed(link)}
      />
      {reopening.question}
    </>
  );
}
