import { createRootRoute, redirect } from "@tanstack/react-router";
import { assetUrl } from "~/pages/base/assets.ts";
import { isPortalSurface, readSessionCookie } from "~/pages/platform/surface.ts";
import { portalRoutes } from "../app-paths.ts";

/** What every route knows of the surface it runs on. */
interface RouterContext {
  /** False when no session cookie exists; nothing when the surface can't tell. */
  readonly sessionCookie: boolean | undefined;
  readonly portal: boolean;
}

export const iconLinks = [
  { rel: "icon", sizes: "32x32", href: assetUrl("icon.ico") },
  { rel: "icon", type: "image/png", sizes: "512x512", href: assetUrl("icon.png") },
  { rel: "apple-touch-icon", href: assetUrl("icon.png") },
];

/** The app and the public site each put their own document around it. */
export const RootRoute = createRootRoute({
  beforeLoad: ({ matches }): RouterContext => {
    const context = { sessionCookie: readSessionCookie(), portal: isPortalSurface() };
    const deepest = matches.at(-1)?.routeId ?? "";
    // It has no chat: whoever goes home, as by the logo, comes to their account.
    if (context.portal && deepest === "/") throw redirect({ to: "/settings" });
    if (context.portal && !opensInPortal(deepest))
      throw redirect({ to: context.sessionCookie === false ? "/download" : "/settings" });
    return context;
  },
  head: () => ({
    meta: [{ title: "Zumo" }, { name: "description", content: "Your creative workspace." }],
    links: iconLinks,
  }),
});

function opensInPortal(routeId: string): boolean {
  return routeId === "__root__" || routeId.startsWith("/_marketing/") || portalRoutes.includes(routeId);
}
