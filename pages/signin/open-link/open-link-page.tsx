import { useQuery } from "@tanstack/react-query";
import { getRouteApi, Link, useLocation, useNavigate, useRouter } from "@tanstack/react-router";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { needsOnboarding, organizationsQuery, sessionQuery, workspacesQuery } from "~/pages/api/queries.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { parseAppLink } from "~/pages/base/app-links.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { consumeHandedLink, holdHandedLink, rememberPendingLink } from "~/pages/base/pending-links.ts";
import { loadDocument } from "~/pages/base/use-entrance.ts";
import { useSwitching } from "~/pages/base/use-switching.ts";
import { useWorkspaceViewLinks } from "~/pages/threads/tabs/home-view.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { toOtherOrganization, useLeaving } from "~/pages/ui/use-leaving.tsx";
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
  const { destination, file } = useLinkDestination(link);
  const stay = () => void navigate({ to: "/", search: {}, replace: true });
  const reopening = useReopening(link, stay);

  const found = typeof destination === "object" ? destination : undefined;
  const workspace = workspaces.data?.workspaces.find(({ id }) => id === found?.workspace);
  const isHere = workspace?.id === session?.activeWorkspaceId;
  const isAllowed = isHere || isOwn || confirmed === link;
  const failed = [workspaces, file, reopening].find(({ error }) => error);
  const step = failed
    ? "failed"
    : reopening.isPending || (workspace && !isHere && isAllowed)
      ? "switching"
      : workspace && !isAllowed
        ? "asking"
        : "finding";

  const goal = isAllowed ? found : undefined;
  const go = useEffectEvent(() => {
    if (goal && step === "finding") void navigate({ ...goal.target, replace: true });
    if (goal && step === "switching") reopening.openAt(goal);
  });
  // A path alone could lie in several organizations.
  const place = goal && `${goal.workspace} ${goal.href}`;
  useEffect(() => {
    if (place) go();
  }, [place]);
  useEffect(() => () => consumeHandedLink(link), [link]);

  if (failed)
    return (
      <ErrorNotice
        variant="page"
        error={failed.error}
        action={
          <>
            <Button size="sm" round variant="secondary" onClick={() => void failed.refetch()}>
              Try again
            </Button>
            <Button size="sm" round variant="ghost" render={<Link to="/" search={{}} />}>
              Back to Chat
            </Button>
          </>
        }
      />
    );
  if (destination === "unknown") return <LinkUnavailableNotice />;

  const organization = organizations.data?.organizations.find(({ id }) => id === workspace?.organizationId);
  return (
    <>
      <AuthLoadingScreen />
      <ConfirmDialog
        open={step === "asking"}
        onOpenChange={(isOpen) => !isOpen && stay()}
        title={organization ? `Open in ${organization.name}?` : "Open in another organization?"}
        description="This link is in another of your organizations, which Zumo switches to."
        action="Open"
        tone="primary"
        ready={!!organizations.data}
        onConfirm={() => setConfirmed(link)}
      />
      {reopening.question}
    </>
  );
}

interface Place {
  readonly workspace: string;
  readonly href: string;
}

/** Opens the app anew in another organization. Whatever is to be opened meanwhile takes the first place's turn. */
function useReopening(link: string, onStay: () => void) {
  const leaving = useLeaving(toOtherOrganization, onStay);
  const { retry, isPending, error, question } = leaving;
  const switchTo = useSwitching(leaving);
  const [begun, setBegun] = useState<string>();
  const shown = useRef(link);
  const goal = useRef<Place & { readonly link: string }>(undefined);
  useEffect(() => {
    shown.current = link;
  }, [link]);

  const select = async () => {
    let selected: string | undefined;
    while (goal.current && goal.current.workspace !== selected) {
      selected = goal.current.workspace;
      const workspaceId = selected;
      await workspaceClient.selectWorkspace({ workspaceId });
    }
  };
  const load = () => {
    const place = goal.current!;
    consumeHandedLink(place.link);
    holdHandedLink();
    // A link that nobody could say more about yet is opened by the new document.
    const isLatest = shown.current === place.link;
    const address = isLatest ? place.href : `/open?${new URLSearchParams({ link: shown.current })}`;
    return loadDocument(address, "replace");
  };
  return {
    isPending,
    error: begun === link ? error : null,
    refetch: retry,
    question,
    openAt: ({ workspace, href }: Place) => {
      goal.current = { workspace, href, link };
      setBegun(link);
      if (!isPending)
        switchTo((session) => session.activeWorkspaceId === goal.current?.workspace, select, load);
    },
  };
}

interface Destination extends Place {
  readonly target: ReturnType<typeof placeLinkTarget | typeof fileLinkTarget>;
}

/** What the link names, once everything is known that it takes to say so. */
function useLinkDestination(link: string) {
  const router = useRouter();
  const { data: session } = useQuery(sessionQuery);
  const { data: { workspaces } = {} } = useQuery(workspacesQuery);
  const parsed = parseAppLink(link);
  const fileLink = parsed && "file" in parsed ? parsed.file : undefined;
  const file = useQuery({
    queryKey: queryKeys.linkFile(fileLink?.repo, fileLink?.path, fileLink?.node),
    queryFn: () => resolveFileLink(fileLink!, workspaces ?? []),
    enabled: !!fileLink && !!workspaces,
    retry: false,
    gcTime: 0,
  });
  const place = parsed && "place" in parsed ? parsed.place : undefined;
  const workspace = place ? (place.workspace ?? session?.activeWorkspaceId) : file.data?.workspace;
  const { view } = useWorkspaceViewLinks(workspace ?? "");

  const find = (): Destination | "finding" | "unknown" => {
    if (!parsed) return "unknown";
    if (!workspaces || !session || (fileLink && file.data === undefined)) return "finding";
    if (!workspace || !workspaces.some(({ id }) => id === workspace)) return "unknown";
    const target = place
      ? placeLinkTarget(place, new Set(Object.keys(router.routesByPath)), view)
      : fileLinkTarget(file.data!, view);
    const href = ("href" in target && target.href) || router.buildLocation(target).href;
    return { workspace, target, href };
  };
  return { file, destination: find() };
}
