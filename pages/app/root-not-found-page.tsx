import { useLocation, useMatches, useRouteContext } from "@tanstack/react-router";
import { lazy, Suspense } from "react";
import { isAppPath } from "./app-paths.ts";
import { InAppNotFoundPage } from "./not-found-page.tsx";

const SiteNotFoundPage = lazy(async () => ({
  default: (await import("~/pages/site/frame/site-not-found-page.tsx")).SiteNotFoundPage,
}));

/** An unknown address gets the app's answer; a public page that this build lacks gets the site's. */
export function RootNotFoundPage() {
  const { portal } = useRouteContext({ from: "__root__" });
  const path = useLocation({ select: ({ pathname }) => pathname });
  const onlyRootMatched = useMatches({ select: (matches) => matches.length === 1 });
  if ((onlyRootMatched && !portal) || isAppPath(path, portal)) return <InAppNotFoundPage />;
  return (
    <Suspense>
      <SiteNotFoundPage />
    </Suspense>
  );
}
