import { useLocation, useMatches, useRouteContext } from "@tanstack/react-router";
import { SiteNotFoundPage } from "~/pages/site/not-found-page.tsx";
import { isAppPath } from "./app-paths.ts";
import { InAppNotFoundPage } from "./not-found-page.tsx";

/** An unknown address gets the app's answer; a public page that this build lacks gets the site's. */
export function RootNotFoundPage() {
  const { portal } = useRouteContext({ from: "__root__" });
  const path = useLocation({ select: ({ pathname }) => pathname });
  const onlyRootMatched = useMatches({ select: (matches) => matches.length === 1 });
  return (onlyRootMatched && !portal) || isAppPath(path, portal) ? (
    <InAppNotFoundPage />
  ) : (
    <SiteNotFoundPage />
  );
}
