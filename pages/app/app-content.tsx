import { useQuery } from "@tanstack/react-query";
import {
  Outlet,
  useLocation,
  useMatches,
  useNavigate,
  useRouteContext,
  useRouter,
} from "@tanstack/react-router";
import { useEffect } from "react";
import { useOutage } from "~/pages/api/outage.ts";
import { needsOnboarding, sessionQuery } from "~/pages/api/queries.ts";
import { setAnalyticsScreen, setAnalyticsUser } from "~/pages/base/analytics/analytics.ts";
import { screenOfPath } from "~/pages/base/analytics/screens.ts";
import { connectionsFinishLink } from "~/pages/base/app-links.ts";
import { useNewBuildReload } from "~/pages/base/new-build.ts";
import {
  consumeHandedLink,
  isSecondHalf,
  readHandedLink,
  storeHandedLink,
} from "~/pages/base/pending-links.ts";
import { runMenuCommand, useMenuCommand } from "~/pages/base/shortcuts/dispatch.ts";
import { onOpenLink, onUnsentReply, registerMenuRunner } from "~/pages/platform/adapter.ts";
import { appScheme, isMacPlatform } from "~/pages/platform/media.ts";
import { DrawnApart } from "~/pages/ui/drawn-apart.tsx";
import { isAppPath } from "./app-paths.ts";
import { PaymentWatch, PortalShell, WorkShell } from "./load-shell.ts";
import { PageName } from "./page-name.tsx";
import { AppMenuCommands } from "./shell/app-menu-commands.tsx";
import { UpdateGate } from "./update/update-gate.tsx";
import { UpdateRequiredPage } from "./update/update-required-page.tsx";

declare module "@tanstack/react-router" {
  interface HistoryState {
    /** The opened link did not come from outside the app. */
    readonly ownLink?: boolean;
  }
}

/** Everything the body shows, and where the desktop side's links and menu commands arrive. */
export function AppContent() {
  useEffect(() => document.documentElement.setAttribute("data-hydrated", ""), []);
  useHandedLinks();
  useNewBuildReload(undefined);
  useScreenAnalytics();
  return (
    <>
      <FramedRoute />
      <PageName />
      <UpdateGate />
      <AppMenuCommands />
    </>
  );
}

function FramedRoute() {
  const { portal } = useRouteContext({ from: "__root__" });
  const { path, isKnown } = useCurrentPath();
  const outage = useOutage();
  const Shell = portal ? PortalShell : WorkShell;
  useEffect(() => {
    // Whoever chooses an organization goes from there into the app.
    if (path === "/workspaces") Shell.preload();
  }, [Shell, path]);
  if (outage === "app_update_required" && isMacPlatform) return <UpdateRequiredPage />;
  if (!isAppPath(path, portal) && (isKnown || portal)) return <BarePage />;
  return (
    <Shell>
      <Outlet />
      <DrawnApart instead={null}>
        <PaymentWatch />
      </DrawnApart>
    </Shell>
  );
}

function BarePage() {
  const { data: isNewcomer = false } = useQuery({
    ...sessionQuery,
    enabled: false,
    select: (session) => !session.user || needsOnboarding(session),
  });
  // Whoever isn't in the app yet has no shortcuts to see, nor should they open by themselves afterwards.
  useMenuCommand("help.shortcuts", isNewcomer ? () => undefined : undefined);
  return <Outlet />;
}

/**
 * The menu runner is registered last: it tells the main process that the page is ready, and what was held back until
 * then must find its listener.
 */
function useHandedLinks(): void {
  const navigate = useNavigate();
  const router = useRouter();
  useEffect(() => {
    const open = async (link: string, own: boolean, replace: boolean) => {
      await navigate({ to: "/open", search: { link }, state: { ownLink: own }, replace });
      // Whoever went elsewhere first isn't led back to it by the next document.
      if (router.latestLocation.pathname !== "/open") consumeHandedLink(link);
    };
    const stored = readHandedLink();
    if (stored) void open(stored.link, stored.own, true);
    const ignoreLinks = onOpenLink((link, outside) => {
      if (isSecondHalf(link)) return undefined;
      const finish = connectionsFinishLink(link, appScheme);
      if (finish) {
        // The page goes back once it is done, which must not lead to the account that was connected before.
        const replace = router.latestLocation.pathname === "/connections/finish";
        return void navigate({ to: "/connections/finish", search: finish, replace });
      }
      storeHandedLink({ link, own: !outside });
      return void open(link, !outside, false);
    });
    const ignoreReplies = onUnsentReply(
      (link, reply) => void import("./unsent-reply.ts").then(({ keepReply }) => keepReply(link, reply)),
    );
    registerMenuRunner(runMenuCommand);
    return () => {
      ignoreLinks();
      ignoreReplies();
    };
  }, [navigate, router]);
}

function useScreenAnalytics(): void {
  const { path } = useCurrentPath();
  const { data: userId = "" } = useQuery({
    ...sessionQuery,
    enabled: false,
    select: ({ user }) => user?.id ?? "",
  });
  useEffect(() => setAnalyticsUser(userId), [userId]);
  useEffect(() => setAnalyticsScreen(screenOfPath(path, !!userId)), [path, userId]);
}

/** The path of the deepest matched route, or the address's own when no route knows it. */
function useCurrentPath(): { readonly path: string; readonly isKnown: boolean } {
  const address = useLocation({ select: ({ pathname }) => pathname });
  // An address that no route knows matches the root alone.
  const known = useMatches({
    select: (matches) => (matches.length > 1 ? matches.at(-1)?.pathname : undefined),
  });
  return { path: known ?? address, isKnown: known !== undefined };
}
