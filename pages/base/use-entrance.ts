import { useQueryClient } from "@tanstack/react-query";
import { useNavigate, useRouteContext, useRouter } from "@tanstack/react-router";
import { sessionQuery } from "~/pages/api/queries.ts";
import { refetchBehindSession } from "~/pages/api/refetch-all.ts";
import { takePendingLink } from "./pending-links.ts";
import { leaveDocument } from "./unsaved-work.ts";

type Target = "/" | "/settings/organization";

/** The way into the app once an organization is chosen. One that was open already needs nothing read anew. */
export function useEntrance(isChoosing: boolean): (target: Target, wasOpen?: boolean) => Promise<void> {
  const { portal } = useRouteContext({ from: "__root__" });
  const queries = useQueryClient();
  const navigate = useNavigate();
  const router = useRouter();
  return async (target, wasOpen = false) => {
    // From inside the app, another organization starts with a new document, so that nothing of the last one is left.
    if (isChoosing) return loadDocument(target);
    if (!wasOpen) await refetchBehindSession(queries);
    // Whoever went elsewhere meanwhile, as by a link from another program, stays there.
    if (router.latestLocation.pathname !== "/workspaces") return undefined;
    if (!portal && queries.getQueryData(sessionQuery.queryKey)?.needsIntroduction)
      return navigate({ to: "/onboarding" });
    const pending = target === "/" ? takePendingLink() : undefined;
    if (pending) return navigate(pending);
    return navigate({ to: target === "/" && portal ? "/settings" : target });
  };
}

/** Never settles: the action that led here stays pending until the page goes. */
export function loadDocument(path: string, way: "assign" | "replace" = "assign"): Promise<never> {
  leaveDocument(() => window.location[way](path));
  return new Promise(() => {});
}
