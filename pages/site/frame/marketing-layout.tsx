/*
 * Puts the shared header and footer around the matched route.
 */
import { Outlet, useMatchRoute } from "@tanstack/react-router";
import { SiteFooter } from "./site-footer.tsx";
import { SiteFrame } from "./site-frame.tsx";
import { SiteHeader } from "./site-header.tsx";

/** What stands around every public page. */
export function MarketingLayout() {
  // With fuzzy on, pages below /docs match too; a match gives params, hence the comparison with
  // false.
  const matchRoute = useMatchRoute();
  return (
    <SiteFrame>
      <SiteHeader docs={matchRoute({ to: "/docs", fuzzy: true }) !== false} />
      <Outlet />
      <SiteFooter />
    </SiteFrame>
  );
}
