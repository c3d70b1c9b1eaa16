import { usePrefetchQuery, useQuery } from "@tanstack/react-query";
import { useRouteContext, useRouter } from "@tanstack/react-router";
import { type ReactNode, useEffect, useState } from "react";
import { isTransientError } from "~/pages/api/errors.ts";
import { needsOnboarding, organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { rememberPendingLink } from "~/pages/base/pending-links.ts";
import { useLeadOn } from "~/pages/base/use-lead-on.ts";
import { EntryPage } from "~/pages/ui/entry-screen.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useEagerSession } from "./eager-session.ts";
import { AuthLoadingScreen, useOutageScreen } from "./entry-states.tsx";
import { promoteSignInMethod } from "./sign-in-method.ts";

interface Props {
  /** The page is the onboarding itself. */
  readonly onboarding?: boolean;
  /** The page belongs to the person, and needs no open organization. */
  readonly personal?: boolean;
  readonly children: ReactNode;
}

/** Shows its page to who may see it, and sends everybody else where they belong. */
export function AuthGate({ onboarding = false, personal = false, children }: Props) {
  // Every page behind the gate needs both lists: they come together with the session, not after it.
  usePrefetchQuery(organizationsQuery);
  usePrefetchQuery(workspacesQuery);
  const session = useEagerSession();
  const outage = useOutageScreen(session);
  const destination = useDestination(onboarding, personal);

  const isSignedIn = !!session.data?.user;
  useEffect(() => {
    if (isSignedIn) promoteSignInMethod();
  }, [isSignedIn]);

  if (session.error && !(session.data && isTransientError(session.error)))
    return (
      <EntryPage>
        <ErrorNotice
          variant="page"
          error={session.error}
          retry={() => session.refetch()}
          retrying={session.isFetching}
        />
      </EntryPage>
    );
  if (outage) return outage;
  return isSignedIn && !destination ? children : <AuthLoadingScreen />;
}

/** Where the person has to go first, if anywhere; the way there replaces the current address. */
function useDestination(
  onboarding: boolean,
  personal: boolean,
): "/login" | "/workspaces" | "/onboarding" | undefined {
  const { portal } = useRouteContext({ from: "__root__" });
  const { data: session, isSuccess } = useQuery(sessionQuery);
  const { left, held, failed } = useLeftOrganization(!onboarding);
  const router = useRouter();

  // Whoever reads that their invitation was withdrawn isn't taken away from that to set up an organization of their own.
  const [isLetIn, setLetIn] = useState(false);
  const isDueOnboarding =
    !!session && needsOnboarding(session) && !onboarding && !portal && !(personal && isLetIn);
  const isLeft = !personal && (!!left || (failed && isDueOnboarding));
  const lacksWorkspace =
    !personal && !onboarding && !isDueOnboarding && !!session?.user && !session.activeWorkspaceId;
  const destination =
    isSuccess && !session?.user
      ? "/login"
      : isLeft || lacksWorkspace
        ? "/workspaces"
        : isDueOnboarding && !held
          ? "/onboarding"
          : undefined;

  if (session?.user && !destination && !isLetIn) setLetIn(true);

  useLeadOn(destination, (to) => {
    const { pathname, searchStr } = router.latestLocation;
    // The page that opens links keeps its own for whoever signs in, and nobody has to choose an organization again.
    const isKept = to === "/login" && !onboarding && !["/open", "/workspaces"].includes(pathname);
    if (isKept) rememberPendingLink(pathname + searchStr);
    void router.navigate({ to, replace: true });
  });
  return destination;
}
