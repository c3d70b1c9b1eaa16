import { useMutation, useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useLocation, useNavigate, useRouter } from "@tanstack/react-router";
import { useEffect, useEffectEvent, useState } from "react";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { needsOnboarding, organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { parseAppLink } from "~/pages/base/app-links.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { consumeHandedLink, holdHandedLink, rememberPendingLink } from "~/pages/base/pending-links.ts";
import { hasUnsavedWork, leaveWithoutAsking } from "~/pages/base/unsaved-work.ts";
import { useWorkspaceViewLinks } from "~/pages/conversation/live/tabs/home-view.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { LeaveDialog } from "../leave-dialog.tsx";
import { AuthGate } from "../auth-gate.tsx";
import { AuthLoadingScreen } from "../entry-states.tsx";
import { LinkUnavailableNotice } from "./link-unavailable-notice.tsx";
import { fileLinkTarget, placeLinkTarget, resolveFileLink } from "./resolve.ts";

const route = getRouteApi("/open");

/** Opens a link to a place or a file, wherever among the person's organizations it lies. */
export function OpenLinkPage() {
  const { link = "" } = route.useSearch();
  const { data: session } = useQuery(sessionQuery);
  const { held } = useLeftOrganization();
  // The gate sends these people elsewhere first; the link waits for them.
  const isLater = !!session && (!session.user || (needsOnboarding(session) && !held));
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
  const workspaces = useQuery(workspacesQuery);
  const organizations = useQuery(organizationsQuery);
  const isOwn = useLocation({ select: ({ state }) => state.ownLink === true });
  const navigate = useNavigate();
  const [confirmed, setConfirmed] = useState<string>();
  const { destination, file, isUnknown } = useLinkDestination(link);

  const workspace = workspaces.data?.workspaces.find(({ id }) => id === destination?.workspace);
  const isSwitching = !!workspace && workspace.id !== session?.activeWorkspaceId;
  const isAllowed = isOwn || confirmed === link;
  // Settled before the service switches: a window that then refuses to reload would stand between two workspaces.
  const [mayLoseWork, setMayLoseWork] = useState(hasUnsavedWork);
  const canSwitch = isSwitching && isAllowed && !mayLoseWork;

  const href = destination?.href;
  const change = useMutation({
    mutationFn: (workspaceId: string) => workspaceClient.selectWorkspace({ workspaceId }),
    onSuccess: () => {
      consumeHandedLink(link);
      holdHandedLink();
      if (href) window.location.replace(href);
    },
  });
  const goTo = useEffectEvent((workspaceId: string) => {
    if (!change.isIdle || !destination) return;
    if (canSwitch) change.mutate(workspaceId);
    else void navigate({ ...destination.target, replace: true });
  });
  const goesTo = !isSwitching || canSwitch ? workspace?.id : undefined;
  useEffect(() => {
    if (goesTo && href) goTo(goesTo);
  }, [goesTo, href]);
  useEffect(() => () => consumeHandedLink(link), [link]);

  const failed = [workspaces, file, change].find(({ isError }) => isError);
  if (failed)
    return (
      <ErrorNotice
        variant="page"
        error={failed.error}
        action={
          <>
            <Button
              size="sm"
              round
              variant="secondary"
              onClick={() =>
                "refetch" in failed ? void failed.refetch() : change.mutate(workspace?.id ?? "")
              }
            >
              Try again
            </Button>
            <Button size="sm" round variant="ghost" render={<Link to="/" search={{}} />}>
              Back to Chat
            </Button>
          </>
        }
      />
    );
  if (isUnknown || (workspaces.data && destination && !workspace)) return <LinkUnavailableNotice />;

  const stay = () => void navigate({ to: "/", search: {}, replace: true });
  const organization = organizations.data?.organizations.find(({ id }) => id === workspace?.organizationId);
  return (
    <>
      <AuthLoadingScreen />
      <ConfirmDialog
        open={isSwitching && !isAllowed && change.isIdle}
        onOpenChange={(isOpen) => !isOpen && stay()}
        title={organization ? `Open in ${organization.name}?` : "Open in another organization?"}
        description="This link is in another of your organizations, which Zumo switches to."
        action="Open"
        tone="primary"
        ready={!!organizations.data}
        onConfirm={() => setConfirmed(link)}
      />
      <LeaveDialog
        open={isSwitching && isAllowed && mayLoseWork}
        onStay={stay}
        onLeave={() => {
          leaveWithoutAsking();
          setMayLoseWork(false);
        }}
      />
    </>
  );
}

/** What the link names, once everything is known that it takes to say so. */
function useLinkDestination(link: string) {
  const router = useRouter();
  const { data: session } = useQuery(sessionQuery);
  const { data: workspaces } = useQuery(workspacesQuery);
  const parsed = parseAppLink(link);
  const fileLink = parsed && "file" in parsed ? parsed.file : undefined;
  const file = useQuery({
    queryKey: ["link-file", fileLink?.repo, fileLink?.path, fileLink?.node],
    queryFn: () => resolveFileLink(fileLink!, workspaces?.workspaces ?? []),
    enabled: !!fileLink && !!workspaces,
    retry: false,
    gcTime: 0,
  });
  const place = parsed && "place" in parsed ? parsed.place : undefined;
  const workspace = place ? (place.workspace ?? session?.activeWorkspaceId) : file.data?.workspace;
  const { view } = useWorkspaceViewLinks(workspace ?? "");
  const isUnknown = !parsed || file.data === null;
  if (!workspace || isUnknown) return { file, isUnknown, destination: undefined };
  const target = place
    ? placeLinkTarget(place, new Set(Object.keys(router.routesByPath)), view)
    : fileLinkTarget(file.data!, view);
  const href = "href" in target ? target.href : router.buildLocation(target).href;
  return { file, isUnknown, destination: { workspace, target, href } };
}
