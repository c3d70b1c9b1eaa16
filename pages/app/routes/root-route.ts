import { createRootRoute, redirect } from "@tanstack/react-router";
import { isPortalSurface, readSessionCookie } from "~/pages/platform/surface.ts";
import { portalRoutes } from "../app-paths.ts";
import { RootDocument } from "../root-document.tsx";
import { RootNotFoundPage } from "../root-not-found-page.tsx";

/** What every route knows of the surface it runs on. */
type RouterContext = {
  /** False when no session cookie exists; nothing when the surface can't tell. */
  readonly sessionCookie: boolean | undefined;
  readonly portal: boolean;
};

export const RootRoute = createRootRoute({
  beforeLoad: ({ matches }): RouterContext => {
    const context = { sessionCookie: readSessionCookie(), portal: isPortalSurface() };
    const deepest = matches.at(-1)?.routeId ?? "";
    if (context.portal && !opensInPortal(deepest))
      throw redirect({ to: context.sessionCookie === false ? "/download" : "/settings" });
    return context;
  },
  head: () => ({
    meta: [{ title: "Zumo" }, { name: "description", content: "Your creative workspace." }],
  }),
  component: RootDocument,
  notFoundComponent: RootNotFoundPage,
});

function opensInPortal(routeId: string): boolean {
  return routeId === "__root__" || routeId.startsWith("/_marketing/") || portalRoutes.includes(routeId);
}
